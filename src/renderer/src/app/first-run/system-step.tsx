/*
 * Shows the system check and the media engine setup, and adds the mirror settings when the check's
 * result says the computer is offline. The inner title context replaces the wizard's title for the
 * check alone.
 */
import { SetupMediaEngine } from '#page/components/machine/setup-media-engine.tsx';
import { SystemPreflight } from '#page/components/machine/system-preflight.tsx';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { MirrorSettings } from '#page/features/settings/network/mirror-settings.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { isOffline, usePreflight } from '#page/lib/machine/preflight.ts';

/** Whether this computer is fit, before anything large is downloaded to it. */
export function SystemStep() {
  const { t } = useTranslation();
  // There is no data until the check has answered, so isOffline is also called with undefined.
  const { data } = usePreflight({ enabled: true });
  return (
    <>
      <SettingsPageTitleContext value={t('setup.system_preflight')}>
        <SystemPreflight />
      </SettingsPageTitleContext>
      <SetupMediaEngine />
      {isOffline(data) && <MirrorSettings />}
    </>
  );
}
