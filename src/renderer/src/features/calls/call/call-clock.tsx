/*
 * Shows the time of a call against its limit, and a notice when that limit is near. Both count
 * from the moment of the answer, given in milliseconds, and compare in seconds with a limit given
 * in minutes.
 */
import { Timer } from 'lucide-react';
import { useTranslation } from '#page/i18n/index.ts';
import { callPhase } from '#page/lib/calls/call-phase.ts';
import { formatDuration } from '#page/lib/format/seconds.ts';
import type { LiveCall } from '#page/lib/calls/use-live-call.ts';
import { useNow } from '#page/lib/hooks/use-now.ts';

/** How long the call has been going on, or went on, and how long it may. */
export function CallClock({ live, maxMinutes }: { live: LiveCall; maxMinutes?: number | undefined }) {
  const { t } = useTranslation();
  const { state, call, answeredAt } = live;
  const now = useNow(!state.ended && callPhase(state.status) === 'in_call');
  // Stays at 0 while it rings. Once the call has ended this isn't shown: the duration told by the
  // state counts, or else that of the record.
  const running = answeredAt === null ? 0 : (now - answeredAt) / 1000;
  return (
    <span className="font-mono tabular-nums">
      <span className="sr-only">{t('calls.elapsed')} </span>
      <bdi dir="ltr">
        {formatDuration(state.ended ? (state.durationS ?? call?.duration_s) : running)}
        {maxMinutes ? <span className="text-muted-foreground"> / {formatDuration(maxMinutes * 60)}</span> : null}
      </bdi>
    </span>
  );
}

/**
 * With a limit of 5 minutes the notice comes once more than 300 - 60 = 240 seconds have passed.
 * With a limit of 1 minute it is there right after the answer.
 */
const WARNING_S = 60;

/** Whoever speaks needs time to end what they say. */
export function EndsSoon({ live, maxMinutes }: { live: LiveCall; maxMinutes?: number | undefined }) {
  const { t } = useTranslation();
  const { state, answeredAt } = live;
  const now = useNow(!state.ended);
  // Without an answer or a limit there is nothing to count towards, and a limit of 0 counts as
  // none.
  if (state.ended || answeredAt === null || !maxMinutes) return null;
  return (now - answeredAt) / 1000 > maxMinutes * 60 - WARNING_S ? (
    <span className="flex items-center gap-2 pb-3">
      <Timer aria-hidden />
      {t('calls.ends_soon')}
    </span>
  ) : null;
}
