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
  const spentOn = (asked: Delay) => {
    let [sum, until] = [0, 0];
    for (const { delay, began, ended = performance.now() } of stretches) {
      // Parts of the work that wait at the same time cost it once.
      if (delay !== asked || ended <= until) continue;
      sum += ended - Math.max(began, until);
      until = ended;
    }
    return sum;
  };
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
