import type { EngineBackend } from '#shared/wire/engines.ts';

type Engine = Pick<EngineBackend, 'max_ref_seconds' | 'ref_strategy'> | null | undefined;
type Seconds = number | null | undefined;

/** A shorter clip tells little of a voice. */
const TELLING_SECONDS = 5;
/** Clips of up to this length serve every engine whole. */
const WHOLE_SECONDS = 15;

/** The engine will use a part of the clip that it picks itself: nobody knows yet what that says. */
export function engineTrimsReference(engine: Engine, seconds: Seconds): boolean {
  const longest = engine?.max_ref_seconds ?? 0;
  const trims = engine?.ref_strategy === 'best_window' || engine?.ref_strategy === 'head';
  return trims && longest > 0 && typeof seconds === 'number' && seconds > longest;
}

export interface ReferenceUsage {
  kind: 'short' | 'best_window' | 'head' | 'long';
  seconds: number;
}

/** What becomes of a long clip, and that a short one is short; null for one that is as it should be. */
export function referenceUsageNote(engine: Engine, seconds: Seconds): ReferenceUsage | null {
  if (typeof seconds !== 'number') return null;
  if (seconds < TELLING_SECONDS) return { kind: 'short', seconds };
  if (seconds <= WHOLE_SECONDS) return null;
  if (!engineTrimsReference(engine, seconds)) return { kind: 'long', seconds: WHOLE_SECONDS };
  return {
    kind: engine?.ref_strategy === 'head' ? 'head' : 'best_window',
    seconds: Math.round(engine?.max_ref_seconds ?? 0),
  };
}
