import { openDatabase } from './indexed-db.ts';
import { createJournal, JOURNAL_STORES } from './journal.ts';
import { saveTroubleStore } from './save-trouble.ts';
import type { StoredKey } from './stored-keys.ts';

const journal = createJournal({
  database: openDatabase('ondrelle.journal', JOURNAL_STORES),
  onTrouble: (failing) => saveTroubleStore.setState(failing, true),
});

/** The page's one way to local storage. What is written here is on the disk at once, whatever ends the browser. */
export const localStore: {
  getItem(key: StoredKey): string | null;
  setItem(key: StoredKey, text: string): void;
  removeItem(key: StoredKey): void;
} = journal;

export const { flush: flushLocalStore, playBack: playBackLocalStore } = journal;
