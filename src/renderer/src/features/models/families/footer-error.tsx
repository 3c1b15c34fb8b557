import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { useTranslation } from '#page/i18n/index.ts';

/** At the foot of a list: why the last choice made in it didn't work. */
export function FooterError({ detail, onDismiss }: { detail: string | null; onDismiss: () => void }) {
  const { t } = useTranslation();
  return (
    detail !== null && (
      <SettingsActionError asRow title={t('modelSettings.failed')} detail={detail} onDismiss={onDismiss} />
    )
  );
}
