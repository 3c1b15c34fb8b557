import { vi } from 'vitest';
import type { Database } from '#page/lib/storage/indexed-db.ts';
import { createJournal } from '#page/lib/storage/journal.ts';
import * as localStore from '#page/lib/storage/local-store.ts';

/**
 * A page of its own: it knows of the database what it held when the page began, and what the page has written since. For
 * tests that spy on the local store (`vi.mock`); `here` runs what this page does.
 */
export async function openStorageWindow(database: Database) {
  const journal = createJournal({ database });
  await journal.playBack();
  const here = <Result>(work: () => Result): Result => {
    vi.mocked(localStore.readDraft).mockImplementation(journal.readDraft);
    vi.mocked(localStore.partsOfDraft).mockImplementation(journal.partsOf as typeof localStore.partsOfDraft);
    vi.mocked(localStore.writeDraft).mockImplementation(journal.writeDraft);
    return work();
  };
  return { here, flush: journal.flush };
}
