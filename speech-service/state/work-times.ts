import { AsyncLocalStorage } from 'node:async_hooks';

/** What work spends its time on besides itself. */
type Delay = 'waiting' | 'loading';

interface Stretch {
  delay: Delay;
  began: number;
  /** Without it the work is still at it. */
  ended?: number;
}

const underWay = new AsyncLocalStorage<Stretch[]>();

/** Does work that can ask how many milliseconds went so far, however deep below it that happens. */
export function withTimes<T>(work: (spentOn: (delay: Delay) => number) => Promise<T>): Promise<T> {
  const stretches: Stretch[] = [];
  const spentOn = (asked: Delay) =>
    stretches
      .filter(({ delay }) => delay === asked)
      .reduce((sum, { began, ended = performance.now() }) => sum + ended - began, 0);
  return underWay.run(stretches, () => work(spentOn));
}

/** Counts time of the work that is under way, until the function that it gives is called. */
export function spendOn(delay: Delay): () => void {
  const stretch: Stretch = { delay, began: performance.now() };
  underWay.getStore()?.push(stretch);
  return () => void (stretch.ended ??= performance.now());
}

/** As the log has it. */
export const inSeconds = (ms: number): string => `${(ms / 1000).toFixed(1)} s`;
