import { openDatabase } from './indexed-db.ts';
import { createJournal, JOURNAL_STORES } from './journal.ts';
import { lossStore, tellAttempt } from './save-trouble.ts';
import type { DraftKey, PartKey, StoredKey } from './stored-keys.ts';

const journal = createJournal({
  database: openDatabase('ondrelle.kept', JOURNAL_STORES),
  onAttempt: tellAttempt,
  onLoss: () => lossStore.setState(true, true),
  otherWindows: new BroadcastChannel('ondrelle.kept'),
});

/** The page's one way to local storage. What is written here is on the disk at once, whatever ends the browser. */
export const localStore: {
  keys(): string[];
  getItem(key: StoredKey): string | null;
  setItem(key: StoredKey, text: string): void;
  removeItem(key: StoredKey): void;
  /** For what several windows write: fails when there is no room for it, and leaves what was there. */
  setShared(key: StoredKey, text: string): void;
} = journal.texts;

/** When a key was last written or removed here, in milliseconds; 0 when it never was. */
export const writtenAt: (key: StoredKey) => number = journal.writtenAt;

export const readDraft: (key: DraftKey | PartKey) => unknown = journal.readDraft;
export const partsOfDraft = journal.partsOf as (key: DraftKey | PartKey) => PartKey[];
/** null forgets it. */
export const writeDraft: (key: DraftKey | PartKey, value: object | null) => void = journal.writeDraft;
/**
 * Calls back with the keys of the drafts that another window has written, which can be read by then. Returns the way to
 * stop. `joined`: a draft of which the follower joins what several windows write at the same moment.
 */
export const onOthersDrafts: (callback: (keys: ReadonlySet<string>) => void, joined?: DraftKey) => () => void =
  journal.onOthersDrafts;

/** Ends when all of this is safe; fails when it can't be made safe now. */
export const flushLocalStore = journal.flush;

let playedBack: Promise<void> | undefined;
/** Ends when everything that was kept can be read. It is played back once. */
export const playBackLocalStore = (): Promise<void> => (playedBack ??= journal.playBack());
