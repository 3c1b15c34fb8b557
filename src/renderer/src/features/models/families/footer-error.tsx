import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';

interface FooterErrorProps {
  detail: string | null;
  /** Set when nothing but terms stood in the way. */
  askForTerms?: (() => void) | undefined;
  /** Set when nothing but a model that can be downloaded is missing. */
  download?: (() => void) | undefined;
  onDismiss: () => void;
}

/** At the foot of a list: why the last choice made in it didn't work. */
export function FooterError({ detail, askForTerms, download, onDismiss }: FooterErrorProps) {
  const { t } = useTranslation();
  if (detail === null) return null;
  if (download)
    return (
      <SettingsActionError
        asRow
        title={t('failureCause.model_missing.title')}
        action={
          <Button variant="outline" size="xs" onClick={download}>
            {t('modelMaintenance.download')}
          </Button>
        }
        onDismiss={onDismiss}
      />
    );
  if (!askForTerms)
    return <SettingsActionError asRow title={t('modelSettings.failed')} detail={detail} onDismiss={onDismiss} />;
  return (
    <SettingsActionError
      asRow
      title={t('modelLicense.requiredError')}
      action={
        <Button variant="outline" size="xs" onClick={askForTerms}>
          {t('modelLicense.acceptNeeded')}
        </Button>
      }
      onDismiss={onDismiss}
    />
  );
}
