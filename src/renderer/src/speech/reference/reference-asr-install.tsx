/*
 * Offers to install a transcription model and follows the install to its end. `useModelInstall`
 * holds the progress, and this component only chooses between the offer and the progress view.
 * When the model is ready, the model catalogue is refreshed and the caller is told through
 * `onInstalled`.
 */
import { Download } from 'lucide-react';
import { InstallProgress } from '#page/components/models/install-progress.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { figure } from '#page/lib/format/figure.ts';
import { useModelInstall } from '#page/lib/models/use-model-install.ts';
import type { RecommendedAsr } from './use-reference-transcript.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';

/** Offers the model that would write the transcript. Nothing is downloaded before the press. */
export function ReferenceAsrInstall({ model, onInstalled }: { model: RecommendedAsr; onInstalled: () => void }) {
  const { t } = useTranslation();
  const { repo_id, label, size_gb } = model;
  const install = useModelInstall(repo_id, {
    onReady: () => {
      // Not awaited: `onInstalled` runs straight away, and a failed refresh is swallowed so that
      // it neither stops it nor surfaces as an unhandled rejection.
      queryClient.invalidateQueries({ queryKey: queryKeys.modelCatalogue }).catch(() => undefined);
      onInstalled();
    },
  });
  const { view, active, busy } = install;
  // With no view, or after `ready` or `cancelled`, the offer stands again, so a cancelled install
  // can be started anew. Dismissing is possible only once it has `failed`.
  if (view && view.stage !== 'ready' && view.stage !== 'cancelled')
    return (
      <div className="grid gap-2">
        <InstallProgress
          view={view}
          name={label}
          busy={busy}
          onCancel={() => void install.cancel()}
          onRetry={() => void install.retry()}
          onDismiss={view.stage === 'failed' ? install.dismiss : undefined}
        />
        {active && <p className="text-xs text-muted-foreground">{t('referenceAsr.installing', { label })}</p>}
      </div>
    );
  // Disabled while `busy`, so a second press can't start the install again.
  return (
    <Button
      variant="outline"
      size="sm"
      className="h-auto min-h-7 max-w-full justify-self-start py-1 text-start whitespace-normal"
      disabled={busy}
      onClick={() => void install.start()}
    >
      <Download aria-hidden />
      {t('referenceAsr.install', { label, size: figure(size_gb, 2, { minimumFractionDigits: 0 }) })}
    </Button>
  );
}
