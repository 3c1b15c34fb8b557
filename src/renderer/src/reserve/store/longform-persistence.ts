import { isRecord } from '#shared/utils/parse-record.ts';
import type { FlushSummary, PersistenceRole } from '#page/lib/storage/coalesced-json-storage.ts';
import {
  isRevision,
  LONGFORM_DB_NAME,
  type LongformDurableRecord,
  type LongformStore,
} from '#page/lib/storage/indexed-db-longform-store.ts';
import { createPersistenceWarnings } from '#page/lib/storage/persistence-warnings.ts';

/**
 * Keeps one saved state in two places: what stays small in local storage, and what grows with a manuscript in the
 * indexed database. When the database fails, or the page is leaving before it has answered, everything goes to local
 * storage, numbered, so that the next start knows which copy is the newer one.
 */
export interface LongformEnvelope {
  state: Record<string, unknown>;
  version?: number | undefined;
  /** On a whole copy in local storage: which change it is. */
  longformFallbackRevision?: number;
  /** The database is yet to be emptied; until then nothing in it counts. */
  longformPendingDurableClear?: true;
  /** After that this entry goes too. */
  longformPendingStorageRemove?: true;
}

export const UNBOUNDED_LONGFORM_KEYS = [
  'storyTracks',
  'cast',
  'storyProjects',
  'script',
  'meta',
  'lexicon',
  'voiceCast',
  'lastOutputScript',
  'lastOutputChapters',
] as const;
const LINE_FIELDS = ['id', 'character', 'text', 'profileId', 'emotion', 'speed'];

const QUIET_MS = 250;
const MAXIMUM_MS = 1000;
const READ_ATTEMPTS = 3;

interface Options {
  local: {
    getItem: (name: string) => unknown;
    setItem: (name: string, value: unknown) => void;
    removeItem: (name: string) => void;
  };
  durable: Omit<LongformStore, 'change'>;
  currentVersion: number;
  role?: () => PersistenceRole;
  /** Writes out what the local layer holds back. */
  flushLocal?: () => Pick<FlushSummary, 'failed'>;
  /** What local storage really holds. */
  readStored?: (name: string) => unknown;
  warn?: (text: string) => void;
}

interface Entry {
  envelope: LongformEnvelope;
  payload: Record<string, unknown>;
  revision: number;
}

const pick = (record: Record<string, unknown>, keys: readonly string[]) =>
  Object.fromEntries(keys.filter((key) => Object.hasOwn(record, key)).map((key) => [key, record[key]]));

function payloadOf(state: Record<string, unknown>): Record<string, unknown> {
  const payload = pick(state, UNBOUNDED_LONGFORM_KEYS);
  const lines = payload['storyTracks'];
  if (Array.isArray(lines))
    payload['storyTracks'] = lines.map((line: unknown) => (isRecord(line) ? pick(line, LINE_FIELDS) : line));
  return payload;
}

const compact = ({ state, version }: LongformEnvelope): LongformEnvelope => ({
  state: Object.fromEntries(
    Object.entries(state).filter(([key]) => !(UNBOUNDED_LONGFORM_KEYS as readonly string[]).includes(key)),
  ),
  version,
});

/** Documents are replaced, never changed in place: the same values mean the same document. */
const partsOf = (state: Record<string, unknown> = {}) => UNBOUNDED_LONGFORM_KEYS.map((key) => state[key]);

const revisionOf = (value: unknown): number => (isRevision(value) ? value : 0);

const asEnvelope = (value: unknown): LongformEnvelope | null =>
  isRecord(value) && isRecord(value['state']) ? (value as unknown as LongformEnvelope) : null;

export function createLongformPersistence({
  local,
  durable,
  currentVersion,
  role = () => 'main',
  flushLocal,
  readStored = (name) => local.getItem(name),
  warn = (text) => console.warn(text),
}: Options) {
  const warnOnce = createPersistenceWarnings(warn);
  const report = (operation: string, error: unknown) => warnOnce(operation, LONGFORM_DB_NAME, error);

  let name: string | null = null;
  /** Changes from before the stored state was read would overwrite it. */
  let hydrated = false;
  let pending: Entry | null = null;
  let committing: Entry | null = null;
  let commits: Promise<void> = Promise.resolve();
  let quietTimer: ReturnType<typeof setTimeout> | undefined;
  let maximumTimer: ReturnType<typeof setTimeout> | undefined;
  let revision = 0;
  let parts = partsOf();
  let durableIsCurrent = false;
  /** What the database holds is unknown, so nothing may replace it in this page's life. */
  let uncertain = false;
  let suspended = false;
  let clearOwed = false;
  let leaving = 0;
  let fallbackError: unknown = null;

  const isWriter = () => role() === 'main' && !suspended && !uncertain;

  function flushedLocally(): void {
    if ((flushLocal?.().failed ?? 0) > 0)
      throw new DOMException('Local storage takes no more', 'LongformLocalFallbackWriteError');
  }

  function storeLocally(value: LongformEnvelope | null): void {
    if (value) local.setItem(name!, value);
    else local.removeItem(name!);
    flushedLocally();
  }

  function storeCompact(envelope: LongformEnvelope): void {
    try {
      storeLocally(compact(envelope));
    } catch (error) {
      report('compact', error);
    }
  }

  function storeFallback({ envelope, payload, revision: number }: Entry): void {
    const { state, version } = compact(envelope);
    try {
      storeLocally({
        state: { ...state, ...payload },
        version,
        longformFallbackRevision: number,
        ...(clearOwed && { longformPendingDurableClear: true }),
      });
      fallbackError = null;
    } catch (error) {
      fallbackError = error;
      report('fallback-write', error);
    }
  }

  function schedule(envelope: LongformEnvelope): void {
    pending = { envelope, payload: payloadOf(envelope.state), revision: ++revision };
    const flush = () => void flushPendingWrites().catch(() => undefined);
    clearTimeout(quietTimer);
    quietTimer = setTimeout(flush, QUIET_MS);
    maximumTimer ??= setTimeout(flush, MAXIMUM_MS);
    if (leaving > 0) storeFallback(pending);
  }

  function takePending(): Entry | null {
    const entry = pending;
    pending = null;
    clearTimeout(quietTimer);
    clearTimeout(maximumTimer);
    maximumTimer = undefined;
    return entry;
  }

  async function commit(entry: Entry): Promise<void> {
    if (!isWriter()) return;
    const isNewest = () => !suspended && entry.revision === revision;
    try {
      if (clearOwed) await durable.clear();
      clearOwed = false;
      await durable.write({ schema: 1, revision: entry.revision, payload: entry.payload });
    } catch (error) {
      report('write', error);
      durableIsCurrent = false;
      if (isNewest()) storeFallback(entry);
      return;
    }
    if (!isNewest()) return;
    durableIsCurrent = true;
    fallbackError = null;
    // Only now may the whole copy in local storage go.
    storeCompact(entry.envelope);
  }

  async function flushPendingWrites(): Promise<void> {
    do {
      const entry = role() === 'main' ? takePending() : null;
      if (entry) {
        committing = entry;
        commits = commits.then(async () => {
          await commit(entry);
          if (committing === entry) committing = null;
        });
      }
      await commits;
    } while (pending && role() === 'main');
    if (!fallbackError) return;
    const error = fallbackError;
    if (!flushLocal || flushLocal().failed > 0) throw error;
    fallbackError = null;
  }

  /** The database may not answer before the page is gone; local storage does. */
  async function flushPendingWritesForExit(): Promise<void> {
    leaving++;
    try {
      const newest = pending ?? committing;
      if (newest && isWriter()) storeFallback(newest);
      await flushPendingWrites();
    } finally {
      leaving--;
    }
  }

  /** Finishes a removal that an earlier page could not. Gives what is left in local storage. */
  async function settleClear(stored: LongformEnvelope): Promise<LongformEnvelope | null> {
    clearOwed = true;
    if (role() !== 'main') return stored;
    try {
      await durable.clear();
    } catch (error) {
      report('clear', error);
      return stored;
    }
    const left = stored.longformPendingStorageRemove ? null : { state: stored.state, version: stored.version };
    try {
      storeLocally(left);
      clearOwed = false;
    } catch (error) {
      report('clear-tombstone-trim', error);
    }
    return left;
  }

  async function readDurable(): Promise<LongformDurableRecord | null | undefined> {
    for (let attempt = 1; ; attempt++) {
      try {
        return await durable.read();
      } catch (error) {
        if (attempt < READ_ATTEMPTS) continue;
        report('read', error);
        return undefined;
      }
    }
  }

  /** Brings a local copy that is newer than the database, or alone, to where it belongs. */
  async function moveToDatabase(stored: LongformEnvelope, number: number, keepWhole: boolean): Promise<void> {
    try {
      await durable.write({ schema: 1, revision: number, payload: payloadOf(stored.state) });
    } catch (error) {
      report('migrate', error);
      return;
    }
    durableIsCurrent = true;
    if (!keepWhole) storeCompact(stored);
  }

  async function readBoth(): Promise<{ envelope: LongformEnvelope; failed: boolean }> {
    const empty: LongformEnvelope = { state: {}, version: currentVersion };
    let stored: LongformEnvelope | null = null;
    try {
      stored = asEnvelope(await local.getItem(name!));
    } catch (error) {
      report('local-read', error);
    }
    if (stored?.longformPendingDurableClear) {
      stored = await settleClear(stored);
      if (clearOwed && stored) return { envelope: stored, failed: false };
    }
    const record = await readDurable();
    if (record === undefined) {
      uncertain = true;
      return { envelope: stored ?? empty, failed: true };
    }
    const localRevision = revisionOf(stored?.longformFallbackRevision);
    const durableRevision = revisionOf(record?.revision);
    revision = Math.max(revision, localRevision, durableRevision);
    const isWhole = stored !== null && Object.keys(payloadOf(stored.state)).length > 0;

    if (record && !(isWhole && localRevision >= durableRevision)) {
      const { state, version } = compact(stored ?? empty);
      const envelope = { state: { ...state, ...record.payload }, version };
      durableIsCurrent = true;
      if (isWhole && role() === 'main') storeCompact(envelope);
      return { envelope, failed: false };
    }
    if (stored && isWhole && role() === 'main') {
      const number = record ? localRevision : localRevision || ++revision;
      // A state of an older version is stored anew once it has been brought up to date.
      await moveToDatabase(stored, number, !record && stored.version !== currentVersion);
    }
    return { envelope: stored ?? empty, failed: false };
  }

  async function getItem(itemName: string): Promise<LongformEnvelope> {
    name = itemName;
    if (pending) return pending.envelope;
    const { envelope, failed } = await readBoth();
    parts = partsOf(envelope.state);
    hydrated = true;
    return {
      state: { ...envelope.state, longformPersistenceError: failed && role() !== 'readonly' },
      version: envelope.version,
    };
  }

  function setItem(itemName: string, envelope: LongformEnvelope): void {
    name = itemName;
    if (!hydrated || !isWriter()) return;
    // A state without documents leaves those alone that an older version has saved.
    if (Object.keys(payloadOf(envelope.state)).length > 0) {
      const now = partsOf(envelope.state);
      if (now.some((part, index) => part !== parts[index])) durableIsCurrent = false;
      parts = now;
    }
    if (!durableIsCurrent || pending) return schedule(envelope);
    try {
      local.setItem(itemName, compact(envelope));
    } catch (error) {
      report('compact', error);
    }
  }

  /** Empties the database; a note in local storage sees to it that this happens, now or at the next start. */
  async function clear(mark: (newest: LongformEnvelope) => LongformEnvelope, remains: boolean): Promise<void> {
    if (name === null) throw new DOMException('Nothing has been stored yet', 'InvalidStateError');
    if (role() !== 'main') return;
    const unsaved = pending ?? committing;
    suspended = true;
    takePending();
    let before: LongformEnvelope | null = null;
    let note: LongformEnvelope;
    try {
      flushedLocally();
      before = asEnvelope(readStored(name));
      note = mark(unsaved?.envelope ?? before ?? { state: {}, version: currentVersion });
      storeLocally(note);
    } catch (error) {
      suspended = false;
      if (unsaved) {
        schedule(unsaved.envelope);
        storeFallback(pending!);
      } else {
        try {
          storeLocally(before);
        } catch (rollbackError) {
          report('clear-rollback', rollbackError);
        }
      }
      report('clear-local', error);
      throw new DOMException('Local storage could not be cleared', 'LongformLocalFallbackClearError');
    }
    clearOwed = true;
    revision = 0;
    await commits;
    try {
      await durable.clear();
    } catch (error) {
      return report('clear', error);
    }
    try {
      storeLocally(remains ? { state: note.state, version: note.version } : null);
    } catch (error) {
      report('clear-tombstone-trim', error);
      if (!remains) throw error;
    }
  }

  const removeItem = (itemName: string): Promise<void> => {
    name = itemName;
    return clear(
      () => ({
        state: {},
        version: currentVersion,
        longformPendingDurableClear: true,
        longformPendingStorageRemove: true,
      }),
      false,
    );
  };

  /** Forgets the documents and keeps the settings beside them. */
  const clearDurable = (): Promise<void> =>
    clear((newest) => {
      const { state, version } = compact(newest);
      const reset = { ...state, currentProjectId: null, coverRef: null, lastOutput: '' };
      return { state: reset, version, longformPendingDurableClear: true };
    }, true);

  /** The window may say later that it is the one that writes: the flushes ask for themselves. */
  function installLifecycleFlush(): void {
    window.addEventListener('pagehide', () => void flushPendingWritesForExit().catch(() => undefined));
    document.addEventListener('visibilitychange', () => {
      if (document.visibilityState === 'hidden') flushPendingWrites().catch(() => undefined);
    });
  }

  return {
    storage: { getItem, setItem, removeItem },
    flushPendingWrites,
    flushPendingWritesForExit,
    clearDurable,
    installLifecycleFlush,
  };
}
