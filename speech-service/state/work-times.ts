import { AsyncLocalStorage } from 'node:async_hooks';

/** What a piece of work has spent its time on besides itself, in milliseconds. */
interface WorkTimes {
  waiting: number;
  loading: number;
}

const underWay = new AsyncLocalStorage<WorkTimes>();

/** Does work that learns what it has waited for, however deep below it that happens. */
export function withTimes<T>(work: (times: Readonly<WorkTimes>) => Promise<T>): Promise<T> {
  const times = { waiting: 0, loading: 0 };
  return underWay.run(times, () => work(times));
}

/** Counts time of the work that is under way, until the function that it gives is called. */
export function spendOn(what: keyof WorkTimes): () => void {
  const times = underWay.getStore();
  const began = performance.now();
  return () => {
    if (times) times[what] += performance.now() - began;
  };
}
