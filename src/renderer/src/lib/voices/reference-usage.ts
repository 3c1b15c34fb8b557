import type { EngineBackend } from '#shared/wire/engines.ts';

type Engine = Pick<EngineBackend, 'max_ref_seconds' | 'ref_strategy'> | null | undefined;
type Seconds = number | null | undefined;

/** Clips of up to this length serve every engine whole. */
const WHOLE_SECONDS = 15;

/** The engine will use a part of the clip that it picks itself: nobody knows yet what that says. */
export function engineTrimsReference(engine: Engine, seconds: Seconds): boolean {
  const longest = engine?.max_ref_seconds ?? 0;
  const trims = engine?.ref_strategy === 'best_window' || engine?.ref_strategy === 'head';
  return trims && longest > 0 && typeof seconds === 'number' && seconds > longest;
}

export interface ReferenceUsage {
  kind: 'best_window' | 'head' | 'long';
  seconds: number;
}

/** What becomes of a long clip; null for one that is used as it is. */
export function referenceUsageNote(engine: Engine, seconds: Seconds): ReferenceUsage | null {
  if (typeof seconds !== 'number' || seconds <= WHOLE_SECONDS) return null;
  if (!engineTrimsReference(engine, seconds)) return { kind: 'long', seconds: WHOLE_SECONDS };
  return {
    kind: engine?.ref_strategy === 'head' ? 'head' : 'best_window',
    seconds: Math.round(engine?.max_ref_seconds ?? 0),
  };
}
