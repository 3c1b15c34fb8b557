/*
 * Draws a switch for the voice samples and, while it is on, a button that checks them again. Both
 * go through one backend setting, whose change() takes either the new position of the switch or
 * 'check'. The switch, the description and the button follow the state that comes back. Trouble
 * from a change, from the state itself or from reading it ends up in a single notice below the
 * row.
 */
import { AudioWaveform, RefreshCw } from 'lucide-react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { readAgain, useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import * as archetypeRoutes from '#shared/wire/routes/archetypes.ts';
import { describePreviews } from './voice-previews.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

/** Whether samples of the gallery's voices are downloaded. */
export function VoicePreviewsSettings() {
  const { t, i18n } = useTranslation();
  const setting = useBackendSetting(queryKeys.voicePreviews, {
    read: (asked) => apiJson(archetypeRoutes.previews, asked),
    // Two routes stand behind one write, so a check and a flip of the switch share the same busy
    // flag and failure.
    write: (wish: { enabled: boolean } | 'check') =>
      wish === 'check' ? apiJson(archetypeRoutes.checkPreviews) : apiJson(archetypeRoutes.keepPreviews, { json: wish }),
  });
  // While busy, the icon of the check button turns if previews are on. If they are off that button
  // isn't there, and a separate spinner takes its place.
  const { state, error, busy } = setting;
  // An unknown state counts as off, so the switch stands off and disabled during the first read.
  const enabled = state?.enabled === true;
  // The first one with any text wins: a failed change, then the error noted in the state, then a
  // failed read. Only a failed change can be dismissed, while the retry button depends on the read
  // error alone, whichever text is shown.
  const failure = setting.failure?.reason || state?.last_error || (error ? describeError(error) : '');

  return (
    <SettingsSection title={t('models.voice_previews')} icon={<AudioWaveform />}>
      <SettingsRow
        id="voice-previews"
        title={t('models.voice_previews')}
        titleHidden
        description={joinSentences([t('models.voice_previews_desc'), describePreviews(state, i18n.language)])}
      >
        {enabled && (
          <Button variant="outline" disabled={busy} onClick={() => void setting.change('check')}>
            <RefreshCw aria-hidden className={busy ? 'animate-spin motion-reduce:animate-none' : undefined} />
            {t('models.voice_previews_check')}
          </Button>
        )}
        {busy && !enabled && <Spinner className="text-icon-muted" />}
        <Switch
          aria-labelledby="voice-previews"
          checked={enabled}
          disabled={busy || setting.isPending}
          onCheckedChange={(next) => void setting.change({ enabled: next })}
        />
      </SettingsRow>
      {failure && (
        <div className="p-3">
          <PipelineFailure
            fallback={t('models.voice_previews_rejected', { message: failure })}
            onDismiss={setting.failure && setting.dismiss}
            action={error && <RetryButton onClick={() => readAgain(setting)} />}
          />
        </div>
      )}
    </SettingsSection>
  );
}
