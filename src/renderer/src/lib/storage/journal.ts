import * as v from 'valibot';
import { readKept, soundValues } from '#shared/utils/stored.ts';
import type { Database } from './indexed-db.ts';
import { createPersistenceWarnings } from './persistence-warnings.ts';
import type { SaveTrouble } from './save-trouble.ts';
import type { StoredKey } from './stored-keys.ts';

/**
 * The browser takes up to a minute to bring local storage to the disk; whatever ends it in that time takes the work
 * along. So each write also goes into a database that confirms it, and what the disk had missed is played back before
 * the next page reads.
 *
 * Every write has a number, kept beside the text here and in local storage: the newer copy of a key is the one with
 * the higher number. Texts and numbers lie apart, since a start looks at all numbers and hardly ever at a text.
 *
 * Drafts are in the database alone: unsaved work that may hold files. Those of "key/part" go when "key" goes. Each window
 * has them in memory, and hears from the others what they have written, so that it goes on from there.
 */
export const JOURNAL_STORES = ['numbers', 'texts', 'drafts'] as const;
type StoreName = (typeof JOURNAL_STORES)[number];

/** In local storage: the number of each key's last write. */
const MARKS_KEY: StoredKey = 'ondrelle.journal';
const marksByKey = soundValues(v.number());
const RETRY_MS = 2000;
/** A disk that hasn't answered by then may be gone. */
const SLOW_MS = 5000;
/** A long recording may take longer: so much of it a poor disk takes in a millisecond. */
const SLOW_BYTES = 10_000;

/** A recording belongs to the window that makes it, for as long as that takes. */
const isOfOneWindow = (key: string) => key.startsWith('recorded-');

const idOf = (store: StoreName, key: string) => `${store} ${key}`;

/** Drafts as they lie on the disk now; undefined: gone. */
type WrittenDrafts = readonly (readonly [key: string, value: unknown])[];

interface Options {
  database: Database;
  storage?: () => Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>;
  /** Told of each attempt to write what keeps it from the disk, or that it is there. */
  onAttempt?: (trouble: SaveTrouble | null) => void;
  /** Of what was only in the database some is gone, or all: the browser begins a damaged one anew. */
  onLoss?: () => void;
  /** Leads to the other windows. */
  otherWindows?: BroadcastChannel;
  warn?: (text: string) => void;
}

export function createJournal({
  database,
  storage = () => localStorage,
  onAttempt = () => {},
  onLoss = () => {},
  otherWindows,
  warn = (text) => console.warn(text),
}: Options) {
  const report = createPersistenceWarnings(warn);
  /** By store and key; undefined removes. */
  const waiting = new Map<string, { store: StoreName; key: string; value: unknown }>();
  /** What the database has been given, and hasn't confirmed. */
  let underWay: typeof waiting = new Map();
  /** What local storage had no room for: it lives here, and in the database. */
  const homeless = new Map<string, string>();
  const drafts = new Map<string, unknown>();
  /** With the draft whose versions each joins by itself. */
  const followers = new Map<(keys: ReadonlySet<string>) => void, string | undefined>();
  let running: Promise<void> | null = null;
  let retry: ReturnType<typeof setTimeout> | undefined;

  const marks = () => readKept(marksByKey, storage().getItem(MARKS_KEY));

  function storeLocally(key: string, text: string | null, number: number): void {
    homeless.delete(key);
    try {
      if (text === null) storage().removeItem(key);
      else storage().setItem(key, text);
      storage().setItem(MARKS_KEY, JSON.stringify({ ...marks(), [key]: number }));
    } catch (error) {
      if (text !== null) homeless.set(key, text);
      report('write', key, error);
    }
  }

  async function writeWaiting(): Promise<void> {
    const batch = [...waiting];
    underWay = new Map(batch);
    waiting.clear();
    try {
      await database.run('readwrite', (storeOf) => {
        const requests = batch.map(([, { store, key, value }]) =>
          value === undefined ? storeOf(store).delete(key) : storeOf(store).put(value, key),
        );
        return requests.at(-1) as IDBRequest;
      });
    } catch (error) {
      for (const [id, write] of batch) if (!waiting.has(id)) waiting.set(id, write);
      throw error;
    } finally {
      underWay = new Map();
    }
    // Not before: another window that writes on top of it would have its words overwritten by these.
    const written: WrittenDrafts = batch.flatMap(([, { store, key, value }]) =>
      store === 'drafts' && !isOfOneWindow(key) ? [[key, (value as [string, unknown] | undefined)?.[1]] as const] : [],
    );
    if (written.length > 0) otherWindows?.postMessage(written);
  }

  const isJoined = (key: string) =>
    [...followers.values()].some((joined) => joined !== undefined && (key === joined || key.startsWith(`${joined}/`)));

  function take(written: WrittenDrafts): void {
    if (written.length === 0) return;
    for (const [key, value] of written) {
      if (value === undefined) drafts.delete(key);
      else drafts.set(key, value);
    }
    const keys = new Set(written.map(([key]) => key));
    for (const tell of followers.keys()) tell(keys);
  }

  /**
   * What several windows write at the same moment is joined from what each of them has written. Of all else the disk has
   * what counts: the windows' messages cross.
   */
  async function hear(written: WrittenDrafts): Promise<void> {
    take(written.filter(([key]) => isJoined(key)));
    const keys = written.map(([key]) => key).filter((key) => !isJoined(key));
    const stored = await Promise.all(keys.map((key) => read('drafts', key)));
    const found = keys.map((key, at) => [key, (stored[at] as [string, unknown] | undefined)?.[1]] as const);
    // What this window has written since comes on top, and the others will hear of it.
    take(found.filter(([key]) => !waiting.has(idOf('drafts', key)) && !underWay.has(idOf('drafts', key))));
  }

  /** Of the files that wait by themselves. */
  function bytesWaiting(): number {
    const files = [...waiting.values()].flatMap(({ value }) => value).filter((one) => one instanceof Blob);
    return files.reduce((sum, { size }) => sum + size, 0);
  }

  async function drain(): Promise<void> {
    clearTimeout(retry);
    // What is written together is saved together.
    await Promise.resolve();
    const slow = setTimeout(() => onAttempt('slow'), SLOW_MS + bytesWaiting() / SLOW_BYTES);
    try {
      while (waiting.size > 0) await writeWaiting();
      onAttempt(null);
    } catch (error) {
      report('write', 'the journal', error);
      onAttempt('failed');
      retry = setTimeout(() => void flush().catch(() => undefined), RETRY_MS);
      throw error;
    } finally {
      clearTimeout(slow);
      running = null;
    }
  }

  /** Ends when everything written so far is safe; fails when it can't be made safe now. */
  const flush = (): Promise<void> => (running ??= drain());

  function write(store: StoreName, key: string, value: unknown): void {
    waiting.set(idOf(store, key), { store, key, value });
    flush().catch(() => undefined);
  }

  /** Other windows read local storage alone: what has no room there fails, and leaves what was there. */
  function writeShared(key: string, text: string): void {
    storage().setItem(key, text);
    writeText(key, text);
  }

  function writeText(key: string, text: string | null): void {
    const number = Math.max(Date.now(), (marks()[key] ?? 0) + 1);
    storeLocally(key, text, number);
    write('texts', key, text ?? undefined);
    write('numbers', key, [key, number]);
  }

  const partsOf = (key: string): string[] => [...drafts.keys()].filter((other) => other.startsWith(`${key}/`));

  const writeDraft = (key: string, value: object | null): void => {
    if (value === null) {
      for (const gone of [...(drafts.has(key) ? [key] : []), ...partsOf(key)]) {
        drafts.delete(gone);
        write('drafts', gone, undefined);
      }
      return;
    }
    drafts.set(key, value);
    write('drafts', key, [key, value]);
  };

  /** Brings to local storage what the last browser didn't get to, and the drafts to where they can be read. */
  async function readJournal(): Promise<void> {
    const all = <Value>(store: StoreName) =>
      database.run<([key: string, value: Value] | null)[]>('readonly', (storeOf) => storeOf(store).getAll());
    const [numbers, kept] = await Promise.all([all<number>('numbers'), all<unknown>('drafts')]);
    const known = marks();
    // Whatever has a mark was in the database before.
    if (numbers.length === 0 && Object.keys(known).length > 0) onLoss();
    for (const [key, number] of numbers.filter((one) => one !== null)) {
      if (number <= (known[key] ?? 0)) continue;
      const text = await read('texts', key);
      if (text !== null) storeLocally(key, (text as string | undefined) ?? null, number);
    }
    const sound = kept.filter((one) => one !== null);
    for (const [key, value] of sound) if (!drafts.has(key)) drafts.set(key, value);
    if (sound.length < kept.length) await dropDamagedDrafts();
  }

  const read = (store: StoreName, key: string) =>
    database.run<unknown>('readonly', (storeOf) => storeOf(store).get(key));

  /** In place of a value that it can't read any more the browser gives null. All others are as they were. */
  async function dropDamagedDrafts(): Promise<void> {
    const keys = await database.run('readonly', (storeOf) => storeOf('drafts').getAllKeys());
    for (const key of keys as string[]) if ((await read('drafts', key)) === null) write('drafts', key, undefined);
    onLoss();
  }

  async function readUntilDone(): Promise<void> {
    for (;;) {
      try {
        return await readJournal();
      } catch (error) {
        report('read', 'the journal', error);
        await new Promise((resolve) => setTimeout(resolve, RETRY_MS));
      }
    }
  }

  /** Ends only when all has been read: whatever is written before counts as newer than the work that is missing. */
  function playBack(): Promise<void> {
    const done = readUntilDone();
    // What others write while this one reads comes on top.
    if (otherWindows)
      otherWindows.onmessage = ({ data }) =>
        void done
          .then(() => hear(data as WrittenDrafts))
          .catch((error: unknown) => report('read', 'the journal', error));
    return done;
  }

  return {
    texts: {
      keys: (): string[] => [...new Set([...Object.keys(storage()), ...homeless.keys()])],
      getItem: (key: string): string | null => homeless.get(key) ?? storage().getItem(key),
      setItem: (key: string, text: string): void => writeText(key, text),
      removeItem: (key: string): void => writeText(key, null),
      setShared: writeShared,
    },
    /** The number of a text's last write, which is about its time in milliseconds; 0 when there was none. */
    writtenAt: (key: string): number => marks()[key] ?? 0,
    readDraft: (key: string): unknown => drafts.get(key),
    writeDraft,
    partsOf,
    /**
     * Calls back with the keys of the drafts that another window has written. Returns the way to stop. Of the draft
     * `joined` whoever follows joins the versions of all windows, and so hears also of what this one writes over.
     */
    onOthersDrafts: (callback: (keys: ReadonlySet<string>) => void, joined?: string): (() => void) => {
      followers.set(callback, joined);
      return () => void followers.delete(callback);
    },
    flush,
    playBack,
  };
}
