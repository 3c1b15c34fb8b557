import { parseRecord } from '#shared/utils/parse-record.ts';
import type { Database } from './indexed-db.ts';
import { createPersistenceWarnings } from './persistence-warnings.ts';

/**
 * The browser takes up to a minute to bring local storage to the disk; whatever ends it in that time takes the work
 * along. So each write also goes into a database that confirms it, and what the disk had missed is played back before
 * the next page reads.
 *
 * Every write has a number, kept beside the text here and in local storage: the newer copy of a key is the one with
 * the higher number. Texts and numbers lie apart, since a start looks at all numbers and hardly ever at a text.
 */
export const JOURNAL_STORES = ['numbers', 'texts'] as const;
const [NUMBERS, TEXTS] = JOURNAL_STORES;
/** In local storage: the number of each key's last write. */
const MARKS_KEY = 'ondrelle.journal';
const RETRY_MS = 2000;

interface Write {
  number: number;
  /** null: the key was removed. */
  text: string | null;
}

interface Options {
  database: Database;
  storage?: () => Storage;
  /** Told whenever writing starts to fail, and when it works again. */
  onTrouble?: (failing: boolean) => void;
  warn?: (text: string) => void;
}

export function createJournal({
  database,
  storage = () => localStorage,
  onTrouble = () => {},
  warn = (text) => console.warn(text),
}: Options) {
  const report = createPersistenceWarnings(warn);
  const waiting = new Map<string, Write>();
  /** What local storage had no room for: it lives here, and in the database. */
  const homeless = new Map<string, string>();
  let running: Promise<void> | null = null;
  let retry: ReturnType<typeof setTimeout> | undefined;

  const marks = () => parseRecord(storage().getItem(MARKS_KEY)) as Record<string, number>;

  function storeLocally(key: string, { number, text }: Write): void {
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
    waiting.clear();
    try {
      await database.run('readwrite', (store) => {
        for (const [key, { text }] of batch) {
          if (text === null) store(TEXTS).delete(key);
          else store(TEXTS).put(text, key);
        }
        return batch.map(([key, { number }]) => store(NUMBERS).put([key, number], key)).at(-1)!;
      });
    } catch (error) {
      for (const [key, write] of batch) if (!waiting.has(key)) waiting.set(key, write);
      throw error;
    }
  }

  async function drain(): Promise<void> {
    clearTimeout(retry);
    // What is written together is saved together.
    await Promise.resolve();
    try {
      while (waiting.size > 0) await writeWaiting();
      onTrouble(false);
    } catch (error) {
      report('journal', [...waiting.keys()].join(), error);
      onTrouble(true);
      retry = setTimeout(() => void flush().catch(() => undefined), RETRY_MS);
      throw error;
    } finally {
      running = null;
    }
  }

  /** Ends when everything written so far is safe; fails when it can't be made safe now. */
  const flush = (): Promise<void> => (running ??= drain());

  function write(key: string, text: string | null): void {
    const number = Math.max(Date.now(), (marks()[key] ?? 0) + 1);
    storeLocally(key, { number, text });
    waiting.set(key, { number, text });
    flush().catch(() => undefined);
  }

  /** Brings to local storage what the last browser didn't get to. */
  async function playBack(): Promise<void> {
    const numbers = await database.run<[key: string, number: number][]>('readonly', (store) => store(NUMBERS).getAll());
    const known = marks();
    for (const [key, number] of numbers) {
      if (number <= (known[key] ?? 0)) continue;
      const text = await database.run<string | undefined>('readonly', (store) => store(TEXTS).get(key));
      storeLocally(key, { number, text: text ?? null });
    }
  }

  return {
    getItem: (key: string): string | null => homeless.get(key) ?? storage().getItem(key),
    setItem: (key: string, text: string): void => write(key, text),
    removeItem: (key: string): void => write(key, null),
    flush,
    playBack,
  };
}
