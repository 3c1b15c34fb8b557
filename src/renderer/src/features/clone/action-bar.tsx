/*
 * Draws the button that starts a take, with the message of a failed one above it. Blocker, running
 * state, error and elapsed time are read from one object of useGenerateClone, so they agree within
 * a render. When the blocker is 'engine', a setup button stands in the place of the generate
 * button; during a take a second button for cancelling joins it.
 */
import { Play, X } from 'lucide-react';
import { EngineSetupButton } from '#page/components/engine-notice.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { EngineSetup } from '#page/lib/engines/use-engine-setup.ts';
import { useGenerateClone } from './generation/generation-provider.tsx';

/** The composer: everything that shapes the next take, and the one button that makes it. */
export function ActionBar({ setup }: { setup: EngineSetup }) {
  const { t } = useTranslation();
  // canGenerate alone enables the button, so a press does nothing while it is false. The running
  // time goes through toFixed(1): 3.27 seconds show as 3.3s.
  const take = useGenerateClone();
  return (
    <section className="grid gap-2">
      {take.error && <PipelineFailure fallback={take.error} topic={take.errorTopic} onDismiss={take.clearError} />}
      <div className="flex justify-end gap-2">
        {take.cloneBlocker === 'engine' ? (
          <EngineSetupButton setup={setup} primary />
        ) : (
          <Button size="lg" disabled={!take.canGenerate} aria-busy={take.isGenerating} onClick={take.generate}>
            {take.isGenerating ? <Spinner /> : <Play className="solid" />}
            {take.isGenerating ? t('clone.generating_status') : t('clone.synthesize')}
            {take.isGenerating && <span className="font-mono text-xs">{take.elapsedSeconds.toFixed(1)}s</span>}
          </Button>
        )}
        {take.isGenerating && (
          <Button variant="outline" size="lg" aria-label={t('clone.cancel_generation')} onClick={take.cancel}>
            <X />
          </Button>
        )}
      </div>
    </section>
  );
}
