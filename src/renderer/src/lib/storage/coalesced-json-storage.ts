/*
 * Delays and merges JSON writes to local storage, with one map for each phase of a window. What is
 * asked before the role is known waits in `staged`; configurePersistenceRole then hands it to
 * `activate`, which keeps it in `pending` under two timers, or throws it away in a window that
 * only reads. A timer or a flush leads to writeKey, where values reach the storage. getItem looks
 * at the waiting entries before the storage, so the page reads its own writes at once. Install the
 * lifecycle flush after the role has become "main": before that it does nothing.
 */
import { createPersistenceWarnings } from './persistence-warnings.ts';

/** Until a window has said whether it writes or only reads, its writes wait. */
export type PersistenceRole = 'unknown' | 'main' | 'readonly';

/**
 * The counts needn't add up. An entry replaced during its write is only `attempted`, a value that
 * can't be produced is both `failed` and `discarded`, and one that the storage refuses is `failed`
 * alone, since it stays queued.
 */
export interface FlushSummary {
  attempted: number;
  written: number;
  skipped: number;
  failed: number;
  discarded: number;
}

type Provider = () => unknown;
type KeyTest = (key: string) => boolean;
type Operation = 'provide' | 'serialize' | 'access' | 'read' | 'write' | 'parse';
type Timer = ReturnType<typeof setTimeout>;

/**
 * `storage` is a function because merely touching localStorage can throw: it is asked at each use,
 * where the error can be handled.
 */
export interface CoalescedJsonStorageOptions {
  storage?: () => Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;
  serialize?: (value: unknown) => string | undefined;
  parse?: (text: string) => unknown;
  setTimer?: (callback: () => void, ms: number) => Timer;
  clearTimer?: (timer: Timer) => void;
  now?: () => number;
  quietMs?: number;
  maximumMs?: number;
  warn?: (text: string) => void;
  pageHideTarget?: EventTarget | null;
  visibilityTarget?: (EventTarget & { visibilityState: string }) | null;
}

interface PendingWrite {
  /**
   * Unique to each queued write. The quiet timer and the cancel function compare it to tell
   * whether the entry is still theirs.
   */
  generation: number;
  provider: Provider;
  /** Which burst the entry belongs to. */
  window: number;
  /**
   * When the first write of the burst was queued; later entries of the burst inherit it.
   */
  started: number;
  /**
   * With both timers null, the entry is being written or has failed in storage, and nothing will
   * write it unasked.
   */
  quiet: Timer | null;
  maximum: Timer | null;
}

/** What a window that hasn't declared its role yet wants done; a later operation replaces an earlier one. */
type Staged = { generation: number; provider: Provider } | { generation: number; provider: null };

function pageStorage(): Storage {
  if (typeof localStorage === 'undefined') throw new Error('StorageUnavailableError');
  return localStorage;
}

const summary = (part: Partial<FlushSummary> = {}): FlushSummary => ({
  attempted: 0,
  written: 0,
  skipped: 0,
  failed: 0,
  discarded: 0,
  ...part,
});

/**
 * Page state that must survive a restart is written to local storage as JSON, but not on every keystroke: a burst of
 * writes to one key becomes one, after a short quiet, and never later than a second after the burst's first write.
 * The value is asked for only when it is written. Hiding or leaving the page writes everything at once.
 */
export function createCoalescedJsonStorage(options: CoalescedJsonStorageOptions = {}) {
  const {
    storage = pageStorage,
    serialize = (value: unknown) => JSON.stringify(value) as string | undefined,
    parse = (text: string): unknown => JSON.parse(text),
    setTimer = (callback: () => void, ms: number): Timer => setTimeout(callback, ms),
    clearTimer = (timer: Timer) => clearTimeout(timer),
    now = Date.now,
    quietMs = 250,
    maximumMs = 1000,
    warn = (text: string) => console.warn(text),
    pageHideTarget = typeof window === 'undefined' ? null : window,
    visibilityTarget = typeof document === 'undefined' ? null : document,
  } = options;
  if (quietMs < 0 || maximumMs < quietMs) throw new RangeError('Persistence delays must satisfy 0 <= quiet <= maximum');

  let role: PersistenceRole = 'unknown';
  // One count for all keys, also raised by removals, so no number is given twice.
  let generations = 0;
  let windows = 0;
  const pending = new Map<string, PendingWrite>();
  const staged = new Map<string, Staged>();
  const suspensions = new Set<KeyTest>();
  const report: (operation: Operation, key: string, error: unknown) => void = createPersistenceWarnings(warn);
  let removeLifecycle: (() => void) | null = null;

  const suspended = (key: string) => [...suspensions].some((accepts) => accepts(key));

  function stopTimers(entry: PendingWrite | undefined): void {
    if (!entry) return;
    if (entry.quiet !== null) clearTimer(entry.quiet);
    if (entry.maximum !== null) clearTimer(entry.maximum);
    entry.quiet = null;
    entry.maximum = null;
  }

  // Deletes the entry only while it is still the current one: a newer write of the same key
  // survives the end of an older.
  function drop(key: string, entry: PendingWrite | undefined = pending.get(key)): void {
    stopTimers(entry);
    if (entry && pending.get(key) === entry) pending.delete(key);
  }

  // With the default delays, writes at 0, 200 and 400 ms move the quiet timer to 250, 450 and 650,
  // and the last value is written at 650. If they go on every 200 ms, the maximum timer writes at
  // 1000.
  function activate(key: string, generation: number, provider: Provider): void {
    if (role !== 'main' || suspended(key)) return;
    const open = pending.get(key);
    // An entry without timers is left from a failed write or is being written now: a new burst
    // begins, with a full maximum of its own.
    const joins = open && (open.quiet !== null || open.maximum !== null);
    const entry: PendingWrite = {
      generation,
      provider,
      window: joins ? open.window : ++windows,
      started: joins ? open.started : now(),
      quiet: null,
      maximum: null,
    };
    if (joins) {
      if (open.quiet !== null) clearTimer(open.quiet);
      entry.maximum = open.maximum;
    } else {
      const { window, started } = entry;
      entry.maximum = setTimer(
        () => {
          // Compares the burst, not the generation: the timer was set by the first write and has
          // to write whichever entry is newest.
          if (pending.get(key)?.window === window) writeKey(key);
        },
        Math.max(0, maximumMs - (now() - started)),
      );
    }
    entry.quiet = setTimer(() => {
      if (pending.get(key)?.generation === generation) writeKey(key);
    }, quietMs);
    // Must come before the check for lateness, as writeKey takes the entry from the map.
    pending.set(key, entry);
    // On a busy page, timers come late and typing goes first.
    if (joins && now() - entry.started > maximumMs) writeKey(key);
  }

  /** Carries out one key's write. A provider or a storage call may queue a newer one: that is left alone. */
  function writeKey(key: string): FlushSummary {
    const entry = pending.get(key);
    if (role !== 'main' || !entry) return summary();
    const replaced = () => pending.get(key) !== entry;
    const lost = (operation: Operation, error: unknown) => {
      report(operation, key, error);
      drop(key, entry);
      return summary({ attempted: 1, failed: 1, discarded: 1 });
    };
    // Done before the provider runs, so that a write it queues for this key finds no timers and
    // starts a burst of its own.
    stopTimers(entry);

    let value: unknown;
    try {
      value = entry.provider();
    } catch (error) {
      return lost('provide', error);
    }
    if (replaced()) return summary({ attempted: 1 });
    let text: string | undefined;
    try {
      text = serialize(value);
      // JSON.stringify gives undefined for undefined or a function, and setItem would store that
      // as the word "undefined".
      if (typeof text !== 'string') throw new TypeError('JsonSerializationError');
    } catch (error) {
      return lost('serialize', error);
    }
    if (replaced()) return summary({ attempted: 1 });

    // From here on the value is kept for the next flush when storage fails.
    let target: ReturnType<typeof storage>;
    try {
      target = storage();
    } catch (error) {
      report('access', key, error);
      return summary({ attempted: 1, failed: 1 });
    }
    try {
      if (target.getItem(key) === text) {
        drop(key, entry);
        return summary({ attempted: 1, skipped: 1 });
      }
    } catch (error) {
      // A failed read only costs the comparison: the write is still tried.
      report('read', key, error);
    }
    if (replaced()) return summary({ attempted: 1 });
    try {
      target.setItem(key, text);
    } catch (error) {
      report('write', key, error);
      // The entry stays without timers until the next flush or the next write of its key, and
      // getItem still answers from it.
      return summary({ attempted: 1, failed: 1 });
    }
    drop(key, entry);
    return summary({ attempted: 1, written: 1 });
  }

  function flushPendingWrites(): FlushSummary {
    const total = summary();
    if (role !== 'main') return total;
    // Copied first, so that keys queued by a provider during the flush wait for their own timers
    // and can't prolong the loop.
    const keys = Array.from(pending.keys());
    for (const key of keys) {
      const one = writeKey(key);
      for (const count of Object.keys(total) as (keyof FlushSummary)[]) total[count] += one[count];
    }
    return total;
  }

  function queueJsonWrite(key: string, provider: Provider): () => void {
    if (typeof key !== 'string' || !key) throw new TypeError('Persistence key must be a non-empty string');
    if (typeof provider !== 'function') throw new TypeError('Persistence provider must be a function');
    if (role === 'readonly' || suspended(key)) return () => {};
    const generation = ++generations;
    if (role === 'unknown') staged.set(key, { generation, provider });
    else activate(key, generation, provider);
    // Takes back this write alone. Once a later one has replaced it, cancelling does nothing, and
    // the value before it isn't restored.
    return () => {
      if (staged.get(key)?.generation === generation) staged.delete(key);
      if (pending.get(key)?.generation === generation) drop(key);
    };
  }

  // Passes over waiting writes and lets errors through to the caller, both unlike getItem.
  function readDurableJsonValue(key: string): unknown {
    const text = storage().getItem(key);
    return text === null ? null : parse(text);
  }

  function getItem(name: string): unknown {
    const waiting = staged.get(name) ?? pending.get(name);
    // A staged removal already reads as null, though the storage still holds the old text.
    if (waiting?.provider === null) return null;
    if (waiting) {
      try {
        return waiting.provider();
      } catch (error) {
        report('provide', name, error);
        if (staged.get(name) === waiting) staged.delete(name);
        else drop(name);
      }
    }
    let text: string | null;
    try {
      text = storage().getItem(name);
    } catch (error) {
      report('read', name, error);
      return null;
    }
    try {
      return text === null ? null : parse(text);
    } catch (error) {
      report('parse', name, error);
      return null;
    }
  }

  // The waiting write goes first, or its timer would bring the value back. Suspensions don't hold
  // a removal back, and a window that only reads leaves the storage alone.
  function removeItem(name: string): void {
    drop(name);
    staged.delete(name);
    const generation = ++generations;
    if (role === 'unknown') staged.set(name, { generation, provider: null });
    else if (role === 'main') storage().removeItem(name);
  }

  function discardPendingWrites(accepts: KeyTest = () => true): number {
    const keys = [...new Set([...pending.keys(), ...staged.keys()])].filter(accepts);
    for (const key of keys) {
      drop(key);
      staged.delete(key);
    }
    return keys.length;
  }

  // Writes that wait are discarded, and those queued during the suspension are ignored: ending it
  // brings neither back.
  function suspendJsonWrites(accepts: KeyTest): () => void {
    discardPendingWrites(accepts);
    // A function of its own: the same test may be registered twice.
    const registered: KeyTest = (key) => accepts(key);
    suspensions.add(registered);
    return () => void suspensions.delete(registered);
  }

  function configurePersistenceRole(next: 'main' | 'readonly'): void {
    if (role === next) return;
    if (role !== 'unknown') throw new Error(`Persistence role is already ${role}`);
    // Set before the staged operations are carried out, because `activate` ignores everything
    // unless the role is "main".
    role = next;
    const operations = [...staged];
    staged.clear();
    if (next === 'readonly') {
      discardPendingWrites();
      return;
    }
    const failures: unknown[] = [];
    for (const [key, operation] of operations) {
      if (operation.provider) activate(key, operation.generation, operation.provider);
      else {
        try {
          storage().removeItem(key);
        } catch (error) {
          // Collected so that one failed removal doesn't stop the operations after it. The first
          // error is thrown at the end, when the role already holds.
          failures.push(error);
        }
      }
    }
    if (failures.length > 0) throw failures[0];
  }

  function installPersistenceLifecycleFlush(): () => void {
    if (role !== 'main') return () => {};
    if (removeLifecycle) return removeLifecycle;
    // Everything down to setItem runs synchronously, so the writes are done before the page can
    // go.
    const flush = () => void flushPendingWrites();
    const flushWhenHidden = () => {
      if (visibilityTarget?.visibilityState === 'hidden') flush();
    };
    pageHideTarget?.addEventListener('pagehide', flush);
    visibilityTarget?.addEventListener('visibilitychange', flushWhenHidden);
    removeLifecycle = () => {
      pageHideTarget?.removeEventListener('pagehide', flush);
      visibilityTarget?.removeEventListener('visibilitychange', flushWhenHidden);
      removeLifecycle = null;
    };
    return removeLifecycle;
  }

  return {
    queueJsonWrite,
    createZustandJsonStorage: () => ({
      getItem,
      // Holds the value by reference until it is written: a change made to it in place meanwhile
      // is stored too.
      setItem: (name: string, value: unknown) => void queueJsonWrite(name, () => value),
      removeItem,
    }),
    readDurableJsonValue,
    flushPendingWrites,
    discardPendingWrites,
    suspendJsonWrites,
    configurePersistenceRole,
    getPersistenceRole: () => role,
    installPersistenceLifecycleFlush,
  };
}
