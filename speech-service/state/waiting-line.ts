import { AsyncLocalStorage } from 'node:async_hooks';
import type { InTurn } from '#shared/utils/in-turn.ts';

/** Who is served first: somebody on the phone, then whoever sits at the computer, then other programs. */
const RANKS = ['phone', 'person', 'program'] as const;
type Rank = (typeof RANKS)[number];

const current = new AsyncLocalStorage<Rank>();

/** Does work for somebody of this rank, who keeps it wherever the work has to wait. Without any it is for a person. */
export const inRank = <Result>(rank: Rank, work: () => Result): Result => current.run(rank, work);

/** Those who wait: by their rank, and those of one rank in the order in which they came. */
export class WaitingLine<One> {
  readonly #lines = new Map(RANKS.map((rank) => [rank, new Set<One>()]));

  /** Gives how to leave. */
  join(one: One): () => void {
    const line = this.#lines.get(current.getStore() ?? 'person')!;
    line.add(one);
    return () => void line.delete(one);
  }

  next(): One | undefined {
    for (const line of this.#lines.values())
      for (const one of line) {
        line.delete(one);
        return one;
      }
    return undefined;
  }
}

/** Runs what it is given one after the other, by the rank of who asks, whatever becomes of each. */
export function createRankedTurns(): InTurn {
  const waiting = new WaitingLine<() => void>();
  let isBusy = false;
  return async (work) => {
    if (isBusy) await new Promise<void>((begin) => waiting.join(begin));
    isBusy = true;
    try {
      return await work();
    } finally {
      const begin = waiting.next();
      if (begin) begin();
      else isBusy = false;
    }
  };
}
