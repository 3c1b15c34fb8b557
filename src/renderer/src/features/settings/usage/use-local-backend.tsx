/*
 * Offers to switch from a remote backend to the local one. The button goes through the bridge and
 * then reloads the page, so that nothing read from the remote backend stays in memory. A failure
 * is shown below the row until it is dismissed or the switch is tried again.
 */
import { useState } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { getBridge } from '#page/lib/bridge.ts';

/** Another computer's backend counts nothing here: the way back to this one's. */
export function UseLocalBackend() {
  const { t } = useTranslation();
  const [switching, setSwitching] = useState(false);
  // Empty means that there is no failure to show.
  const [failure, setFailure] = useState('');
  const bridge = getBridge();
  const goLocal = async () => {
    setSwitching(true);
    setFailure('');
    try {
      // The button is disabled without a bridge, so a click cannot lead to a reload with nothing
      // switched.
      await bridge?.backend.useLocal();
      // Skipped if the switch throws, which leaves the page up to show the error.
      location.reload();
    } catch (error) {
      setFailure(describeError(error));
    } finally {
      setSwitching(false);
    }
  };
  return (
    <>
      <SettingsRow
        id="usage-local-backend"
        title={t('settings.remote_backend_title')}
        description={t('settings.remote_backend_desc')}
      >
        <Button variant="outline" disabled={!bridge || switching} aria-busy={switching} onClick={() => void goLocal()}>
          {t('settings.remote_backend_use_local')}
        </Button>
      </SettingsRow>
      {failure && (
        <div className="p-3">
          <PipelineFailure fallback={failure} onDismiss={() => setFailure('')} />
        </div>
      )}
    </>
  );
}
