export interface StorageLimits {
  /** So much it may hold. */
  bytes: number;
  /** What was used in so many days stays, however full it is. */
  days: number;
}

interface Stored {
  name: string;
  size: number;
  /** When it was last used, in milliseconds. */
  used: number;
}

const DAY_MS = 86_400_000;

/** What goes to make room: the longest unused first, and nothing that is still needed. */
export function surplusOf<T extends Stored>(
  stored: readonly T[],
  { bytes, days }: StorageLimits,
  needed: ReadonlySet<string>,
): T[] {
  let size = stored.reduce((sum, one) => sum + one.size, 0);
  const old = Date.now() - days * DAY_MS;
  return stored
    .toSorted((one, other) => one.used - other.used)
    .filter((one) => {
      if (size <= bytes || one.used > old || needed.has(one.name)) return false;
      size -= one.size;
      return true;
    });
}
