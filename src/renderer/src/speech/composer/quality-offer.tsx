/*
 * Offers fewer sampling steps where takes are slow, and a way back once fewer are in force.
 * `useQualityOfferView` settles on one view or none, in a fixed order: a slow last take, then a
 * slow estimate for the present script, then the note that a reduction is in force. `QualityOffer`
 * draws that view, and its buttons call the functions of the offer's own module. What they change
 * reaches the line again through the hook, which reads the offer and the steps on each render.
 */
import { Gauge } from 'lucide-react';
import { useDeferredValue, useMemo } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useCloneSetting } from '#page/lib/clone-settings.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { formatWait } from '#page/lib/format/wait.ts';
import {
  applyFasterSettings,
  dontAskAgain,
  keepBestQuality,
  restoreBestQuality,
  useQualityOffer,
} from '../generation/quality-offer.ts';
import {
  estimateRender,
  fasterPlan,
  isSlowRender,
  readRenderSamples,
  speedKey,
  type FasterPlan,
} from '../generation/render-speed.ts';
import { belowBestQuality, effectiveSamplingSteps } from '../generation/sampling-steps.ts';

/**
 * Step counts. `from` is what the offer has stored, while `to` is what is in force now: with 32
 * stored and 16 in force, the line tells of 32 and 16.
 */
interface Applied {
  from: number;
  to: number;
}

type QualityOfferView =
  | ({ kind: 'applied' } & Applied)
  | {
      /** After a slow take, or before one that is likely to be slow. */
      kind: 'after' | 'before';
      engineId: string;
      seconds: number;
      /**
       * Chooses the wording: whether the estimate and the button to keep things speak of the best
       * quality or just of the current one.
       */
      atBest: boolean;
      plan: FasterPlan;
      /**
       * Set while a reduction is in force; a proposal for a still faster plan then carries the
       * button to restore as well.
       */
      applied: Applied | undefined;
    };

function useQualityOfferView(scriptLength: number): QualityOfferView | undefined {
  const { activeTts } = useEngines();
  const steps = useCloneSetting('steps');
  const offer = useQualityOffer();
  // An estimate may come a moment after the letter: typing doesn't wait for it.
  const chars = useDeferredValue(scriptLength);
  const engineId = activeTts?.id;
  // Samples and the last take are matched by engine and device together, so times from another
  // device don't count here.
  const key = engineId && speedKey(engineId, activeTts?.effective_device);
  // Read from storage once for every take, not for every letter.
  const samples = useMemo(
    () => ({ of: offer.version, list: key ? readRenderSamples(key) : [] }).list,
    [key, offer.version],
  );
  // Stands below the hooks, since React needs them to run in the same order on each render.
  if (!engineId) return undefined;

  const current = effectiveSamplingSteps(steps, engineId);
  const below = belowBestQuality(steps, engineId);
  // Tied to the engine that was changed, and gone as soon as its steps are back at the best,
  // however that came about.
  const applied = below && offer.applied?.engineId === engineId ? { from: offer.applied.from, to: current } : undefined;
  const propose = (kind: 'after' | 'before', seconds: number, length: number): QualityOfferView | undefined => {
    // A finished take hands in its measured seconds; an estimate has none to give. Without a
    // faster plan there is no proposal, and the next view gets its turn.
    const plan = fasterPlan(engineId, current, samples, length, kind === 'after' ? seconds : undefined);
    return plan ? { kind, engineId, seconds, atBest: !below, plan, applied } : undefined;
  };
  // Silences both proposals for this engine, but not the note about a reduction in force, so the
  // way back stays.
  const declined = offer.muted.includes(engineId) || offer.dismissed.includes(engineId);

  const { lastTake } = offer;
  const after =
    !declined && lastTake?.key === key && lastTake && isSlowRender(lastTake)
      ? propose('after', lastTake.renderSeconds, lastTake.chars)
      : undefined;
  if (after) return after;
  const estimate = declined ? null : estimateRender(samples, chars, current);
  const before = estimate && isSlowRender(estimate) ? propose('before', estimate.renderSeconds, chars) : undefined;
  return before ?? (applied && { kind: 'applied', ...applied });
}

/** Offers fewer refinement steps where a take takes long. It changes nothing by itself. */
export function QualityOffer({ scriptLength }: { scriptLength: number }) {
  const { t, i18n } = useTranslation();
  const view = useQualityOfferView(scriptLength);
  if (!view) return null;
  const restore = (
    <Button variant="ghost" size="xs" onClick={restoreBestQuality}>
      {t('cloneQuality.restore')}
    </Button>
  );
  const wait = (seconds: number) => ({ time: formatWait(seconds, i18n.language) });
  return (
    <div
      data-slot="quality-offer"
      className="flex flex-wrap items-center gap-x-2 gap-y-1 text-xs text-muted-foreground"
    >
      <Gauge aria-hidden />
      {view.kind === 'applied' ? (
        <>
          <output>{t('cloneQuality.change', view)}</output>
          {restore}
        </>
      ) : (
        <>
          <output>
            <span className="text-foreground">
              {view.kind === 'after'
                ? t('cloneQuality.slowTake', wait(view.seconds))
                : t(view.atBest ? 'cloneQuality.estimateBest' : 'cloneQuality.estimate', wait(view.seconds))}
              {' · '}
              {t('cloneQuality.fasterOption', wait(view.plan.renderSeconds))}
            </span>{' '}
            {t('cloneQuality.change', view.plan)}
          </output>
          <span className="ms-auto flex flex-wrap items-center gap-1">
            <Button
              variant="secondary"
              size="xs"
              onClick={() => applyFasterSettings(view.engineId, view.plan.from, view.plan.to)}
            >
              {t('cloneQuality.useFaster')}
            </Button>
            <Button variant="ghost" size="xs" onClick={() => keepBestQuality(view.engineId)}>
              {t(view.atBest ? 'cloneQuality.keepBest' : 'cloneQuality.keepCurrent')}
            </Button>
            <Button variant="ghost" size="xs" onClick={() => dontAskAgain(view.engineId)}>
              {t('cloneQuality.dontAsk')}
            </Button>
            {view.applied && restore}
          </span>
        </>
      )}
    </div>
  );
}
