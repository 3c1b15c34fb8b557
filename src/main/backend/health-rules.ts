import type { BackendStage } from '#shared/wire/backend.ts';

/**
 * refused: nobody there, or another program. timeout: alive but busy, as far as can be told. rejected: a backend that
 * answers, but not that it is well.
 */
export type ProbeOutcome = 'ok' | 'refused' | 'timeout' | 'rejected';

const MISSES_BEFORE_ACTING = 3;
const REJECTIONS_BEFORE_UNHEALTHY = 15;

/** Bad answers in a row. */
export interface Misses {
  all: number;
  refused: number;
  rejected: number;
}
export const NO_MISSES: Misses = { all: 0, refused: 0, rejected: 0 };

export const countMiss = (misses: Misses, outcome: ProbeOutcome): Misses =>
  outcome === 'ok'
    ? NO_MISSES
    : {
        all: misses.all + 1,
        refused: outcome === 'refused' ? misses.refused + 1 : 0,
        rejected: outcome === 'rejected' ? misses.rejected + 1 : 0,
      };

/** `none`: nothing to say yet, or nothing new. */
export type HealthVerdict = 'none' | 'unhealthy' | 'busy' | 'gone';

/**
 * Tells a backend that is alive but busy (a long job can keep it from answering for hours) from one that answers badly
 * and one that is gone. Only the last is a crash.
 */
export function judgeMisses(
  misses: Misses,
  backend: { stage: BackendStage; ownProcessRuns: boolean; managed: boolean },
): HealthVerdict {
  // While `attaching`, the exit of the process is being dealt with.
  if (misses.all < MISSES_BEFORE_ACTING || backend.stage === 'attaching') return 'none';
  if (misses.rejected >= REJECTIONS_BEFORE_UNHEALTHY) return backend.stage === 'failed' ? 'none' : 'unhealthy';
  if (misses.rejected > 0) return 'none';
  const alive = backend.ownProcessRuns || (!backend.managed && misses.refused < MISSES_BEFORE_ACTING);
  if (!alive) return 'gone';
  return backend.stage === 'unresponsive' ? 'none' : 'busy';
}
