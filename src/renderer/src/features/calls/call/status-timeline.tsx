/*
 * Draws the phases of a call as an ordered list and marks a step as passed, current or still to
 * come by comparing its index with that of the present phase. How the call ended then decides the
 * mark at the end and which earlier steps count as passed.
 */
import { Check, X } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { CALL_PHASES, type CallPhase } from '#page/lib/calls/call-phase.ts';
import { cn } from '#page/lib/cn.ts';

interface StatusTimelineProps {
  phase: CallPhase;
  /** Somebody has picked up. Of a call that ended otherwise nobody knows whether it rang. */
  answered: boolean;
  /** The call didn't come about, or failed at its task. */
  failed: boolean;
}

/** How far the call has come. */
export function StatusTimeline({ phase, answered, failed }: StatusTimelineProps) {
  const { t } = useTranslation();
  const current = CALL_PHASES.indexOf(phase);
  return (
    <ol aria-label={t('calls.status_timeline')} className="flex flex-wrap items-center gap-1.5">
      {CALL_PHASES.map((step, index) => {
        // The end never counts as active: in place of the pulsing dot it gets a cross if the call
        // failed, else a tick.
        const ended = step === 'ended' && index === current;
        const active = index === current && !ended;
        // An ended call that nobody answered keeps only the tick at index 0; the steps between
        // stay bare. If it was answered, all steps before the end are ticked.
        const done = index < current && (phase !== 'ended' || answered || index === 0);
        return (
          <li
            key={step}
            aria-current={index === current ? 'step' : undefined}
            className={cn(
              'flex items-center gap-1.5 whitespace-nowrap text-muted-foreground',
              active && 'font-medium text-foreground',
              ended && failed && 'text-destructive-foreground',
            )}
          >
            {index > 0 && (
              <span aria-hidden className={cn('h-px w-5 bg-border', (done || index === current) && 'bg-icon-muted')} />
            )}
            {active && <span aria-hidden className="size-1.5 animate-pulse rounded-full bg-primary" />}
            {ended && failed && <X aria-hidden className="size-3.5" />}
            {(done || (ended && !failed)) && <Check aria-hidden className="size-3.5" />}
            {t(`calls.phase_${step}`)}
          </li>
        );
      })}
    </ol>
  );
}
