/*
 * Shows the offer of GPU support as a small panel fixed to the corner of the window, with buttons
 * to accept or decline. The offer, its progress and its problems come from `useGpuOffer`; the
 * banner adds only the memory that an answer went through.
 */
import { X, Zap } from 'lucide-react';
import { useState } from 'react';
import { GpuOfferText } from '#page/components/models/gpu-offer-text.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useGpuOffer } from '#page/lib/engines/gpu-offer.ts';

/** Asks once, in the window's corner, and waits there until there is an answer. */
export function GpuOfferBanner() {
  const { t } = useTranslation();
  const { status: offer, busy, problem, answer } = useGpuOffer();
  // Lives as long as the component is mounted; the lasting state of the offer is in the hook's
  // `status`.
  const [answered, setAnswered] = useState(false);
  // A problem keeps the banner up even when the offer itself no longer asks to be shown, so that
  // the person can read what happened and try again. Before the status has arrived nothing is
  // drawn.
  if (!offer || !(offer.show || problem) || answered) return null;

  // `answer` tells whether the answer went through. On false the banner stays, with its buttons
  // there for another try. The cross and the decline button both send false as the choice.
  const send = async (accept: boolean) => setAnswered(await answer(accept));
  return (
    <aside
      aria-label={t('gpuOffer.title')}
      className="glass fixed end-4 bottom-[calc(1rem+var(--foot-space,0px)+var(--dock-space,0px))] z-30 grid w-88 max-w-[calc(100vw-2rem)] gap-3 rounded-lg p-4 text-popover-foreground"
    >
      <div className="flex items-start gap-2">
        <Zap aria-hidden className="mt-0.5 text-icon-muted" />
        <h2 className="min-w-0 flex-1 font-medium">{t('gpuOffer.title')}</h2>
        <IconTool
          label={t('gpuOffer.decline')}
          size="icon-xs"
          className="-mt-0.5 flush-end"
          disabled={busy}
          onClick={() => void send(false)}
        >
          <X />
        </IconTool>
      </div>
      <GpuOfferText offer={offer} />
      {problem === 'licence' && <output className="text-warning-foreground">{t('gpuOffer.licence_then_retry')}</output>}
      {problem === 'failed' && (
        <p role="alert" className="text-destructive-foreground">
          {t('common.error')}
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <Button variant="outline" size="sm" disabled={busy} aria-busy={busy} onClick={() => void send(true)}>
          <Zap aria-hidden />
          {t('gpuOffer.accept')}
        </Button>
        <Button variant="ghost" size="sm" disabled={busy} onClick={() => void send(false)}>
          {t('gpuOffer.decline')}
        </Button>
      </div>
      <p className="text-xs text-muted-foreground">
        {t('gpuOffer.later', { section: t('settings.gpu_report_title') })}
      </p>
    </aside>
  );
}
