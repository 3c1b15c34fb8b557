import { unlessAborted } from '#shared/utils/unless-aborted.ts';
/** Work that several callers wait for is done once, and ends when none of them waits any more. */
export class SharedWork {
  readonly #running = new Map<string, { result: Promise<unknown>; waiting: number; stop: AbortController }>();

  async run<T>(name: string, signal: AbortSignal, work: (signal: AbortSignal) => Promise<T>): Promise<T> {
    signal.throwIfAborted();
    let entry = this.#running.get(name);
    if (!entry) {
      const stop = new AbortController();
      const result = work(stop.signal).finally(() => {
        if (this.#running.get(name) === entry) this.#running.delete(name);
      });
      // Callers who have left don't hear how it ended.
      result.catch(() => {});
      entry = { result, waiting: 0, stop };
      this.#running.set(name, entry);
    }
    const { result, stop } = entry;
    entry.waiting++;
    try {
      return (await unlessAborted(result, signal)) as T;
    } finally {
      if (--entry.waiting === 0) {
        stop.abort(new Error('Nobody waits for this any more'));
        if (this.#running.get(name) === entry) this.#running.delete(name);
      }
    }
  }
}
