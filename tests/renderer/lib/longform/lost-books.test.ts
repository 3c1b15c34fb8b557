/*
 * Takes books through loss and return: they are saved while a host keeps copies, the library is
 * emptied, and the copies bring them back. The host is a Map behind a bridge double, so a test can
 * look at what was written and carry it over to a new host.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { blankLongformDraft } from '#page/lib/longform/draft.ts';
import { findLostBooks, restoreLostBooks } from '#page/lib/longform/lost-books.ts';
import { projectLibrary } from '#page/lib/longform/project-library.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

/** The host's copies. The book `broken` can't be written. */
function hostWith(copies: Map<string, Uint8Array>, broken = '') {
  bridgeDouble({
    books: {
      listCopies: () => Promise.resolve([...copies.keys()].map((id) => ({ id, writtenAt: Date.now() }))),
      keepCopy: (id, book) =>
        id === broken ? Promise.reject(new Error('Full')) : Promise.resolve(void copies.set(id, book as Uint8Array)),
      readCopy: (id) => Promise.resolve(copies.get(id)!),
      removeCopy: (id) => Promise.resolve(void copies.delete(id)),
      removeCopies: () => Promise.resolve(copies.clear()),
    },
  });
  return copies;
}
const save = (name: string) => projectLibrary.save(name, 'audiobook', { ...blankLongformDraft(), script: name });

test('lost books are found and come back, also while the copy of another one can’t be written', async () => {
  const copies = hostWith(new Map());
  const lost = await save('Lost');
  await projectLibrary.flush();
  // Taken before the library is cleared, since clearing may empty the host's own Map.
  const saved = new Map(copies);
  await projectLibrary.clear();

  vi.unstubAllGlobals();
  // Saved while no host is there, so neither book has a copy yet.
  const [older, stuck] = [await save('Older'), await save('Stuck')];
  hostWith(saved, stuck.id);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  expect(await findLostBooks()).toEqual([lost.id]);
  // Writes the copies that are still missing. The one of Stuck is refused, and that must not keep
  // Older's copy or the return of Lost from happening.
  projectLibrary.completeCopies();
  await restoreLostBooks([lost.id]);
  await projectLibrary.flush();
  // Lost comes last because it returns with its old time instead of counting as newly saved.
  expect((await projectLibrary.list()).map(({ name }) => name)).toEqual(['Stuck', 'Older', 'Lost']);
  expect([...saved.keys()].toSorted()).toEqual([lost.id, older.id].toSorted());
  vi.restoreAllMocks();
  await projectLibrary.clear();
});
