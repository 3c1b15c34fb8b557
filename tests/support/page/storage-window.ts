import { vi } from 'vitest';
import type { Database } from '#page/lib/storage/indexed-db.ts';
import { createJournal } from '#page/lib/storage/journal.ts';
import * as localStore from '#page/lib/storage/local-store.ts';

/**
 * A page of its own: it knows of the database what it held when the page began, and what the page has written since. For
 * tests that spy on the local store (`vi.mock`); `here` runs what this page does.
 */
export async function openStorageWindow(database: Database) {
  const journal = createJournal({ database, otherWindows: new BroadcastChannel('test windows') });
  await journal.playBack();
  const here = <Result>(work: () => Result): Result => {
    vi.mocked(localStore.readDraft).mockImplementation(journal.readDraft);
    vi.mocked(localStore.partsOfDraft).mockImplementation(journal.partsOf as typeof localStore.partsOfDraft);
    vi.mocked(localStore.writeDraft).mockImplementation(journal.writeDraft);
    vi.mocked(localStore.onOthersDrafts).mockImplementation((callback, joined) =>
      journal.onOthersDrafts((keys) => here(() => callback(keys)), joined),
    );
    const { setTimeout } = globalThis;
    globalThis.setTimeout = ((callback: () => void, ms: number) =>
      setTimeout(() => here(callback), ms)) as typeof setTimeout;
    try {
      return work();
    } finally {
      globalThis.setTimeout = setTimeout;
    }
  };
  return { here, flush: journal.flush };
}
