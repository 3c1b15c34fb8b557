import { useQuery } from '@tanstack/react-query';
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
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import * as archetypeRoutes from '#shared/wire/routes/archetypes.ts';
import type { VoicePreviewStatus } from '#shared/wire/voices.ts';
import { describePreviews } from './voice-previews.ts';

/** Whether samples of the gallery's voices are downloaded. */
export function VoicePreviewsSettings() {
  const { t, i18n } = useTranslation();
  const status = useQuery({
    queryKey: queryKeys.voicePreviews,
    queryFn: ({ signal }) => apiJson(archetypeRoutes.previews, { signal }),
    enabled: useBackendReachable(),
  });
  const action = useOneAction();
  const { busy } = action;
  const enabled = status.data?.enabled === true;
  const failure =
    action.failure?.reason || status.data?.last_error || (status.isError ? describeError(status.error) : '');

  const send = (change: () => Promise<VoicePreviewStatus>) =>
    void action.run(async () => queryClient.setQueryData(queryKeys.voicePreviews, await change()));

  return (
    <SettingsSection title={t('models.voice_previews')} icon={<AudioWaveform />}>
      <SettingsRow
        id="voice-previews"
        title={t('models.voice_previews')}
        titleHidden
        description={`${t('models.voice_previews_desc')} ${describePreviews(status.data, i18n.language)}`}
      >
        {enabled && (
          <Button variant="outline" disabled={busy} onClick={() => send(() => apiJson(archetypeRoutes.checkPreviews))}>
            <RefreshCw aria-hidden className={busy ? 'animate-spin motion-reduce:animate-none' : undefined} />
            {t('models.voice_previews_check')}
          </Button>
        )}
        {busy && !enabled && <Spinner className="text-icon-muted" />}
        <Switch
          aria-labelledby="voice-previews"
          checked={enabled}
          disabled={busy || status.isPending}
          onCheckedChange={(next) => send(() => apiJson(archetypeRoutes.keepPreviews, { json: { enabled: next } }))}
        />
      </SettingsRow>
      {failure && (
        <div className="p-3">
          <PipelineFailure
            fallback={t('models.voice_previews_rejected', { message: failure })}
            onDismiss={action.failure && action.dismiss}
            action={status.isError && <RetryButton onClick={status.refetch} />}
          />
        </div>
      )}
    </SettingsSection>
  );
}
