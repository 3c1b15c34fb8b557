export interface LocalChange {
  value: unknown;
  madeAt: number;
  /** What the page knew of other devices then. */
  seenSeq: number;
}

/**
 * The newest change of each key that the backend hasn't heard of. One goes after the other, or an older change might
 * arrive after a newer one; what can't be sent waits for the next try.
 */
export function createOutbox(send: (key: string, change: LocalChange) => Promise<void>) {
  const waiting = new Map<string, LocalChange>();
  let sending: Promise<void> | undefined;

  async function sendWaiting(): Promise<void> {
    while (waiting.size > 0) {
      for (const [key, change] of waiting) {
        await send(key, change);
        if (waiting.get(key) === change) waiting.delete(key);
      }
    }
  }

  const flush = (): Promise<void> =>
    (sending ??= sendWaiting()
      .catch(() => undefined)
      .finally(() => (sending = undefined)));

  return {
    has: (key: string): boolean => waiting.has(key),
    put: (key: string, change: LocalChange): void => void waiting.set(key, change),
    flush,
  };
}
