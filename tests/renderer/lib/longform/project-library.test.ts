/*
 * Checks the library of saved projects on a real IndexedDB store: order, ids, changes made at the
 * same time, damage and the copies of books. Changes are often started without waiting, because
 * the library has to carry them out in the order of the calls. Reading the names afterwards shows
 * what was really kept.
 */
import { expect, test } from 'vitest';
import type { BookCopies } from '#page/lib/longform/book-copies.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { createProjectLibrary } from '#page/lib/longform/project-library.ts';
import { createIndexedDbLongformStore } from '#page/lib/storage/indexed-db-longform-store.ts';
import type { DatabaseName } from '#page/lib/storage/stored-keys.ts';

const draft = (script = '') => ({ projectId: null, script, lines: [] as object[] }) as LongformDraft;

function openLibrary(copies?: BookCopies) {
  // A random database name gives each library a store of its own, so no test finds another's
  // projects.
  const store = createIndexedDbLongformStore(undefined, crypto.randomUUID() as DatabaseName);
  const library = createProjectLibrary(store, copies);
  return { ...library, store, names: async () => (await library.list()).map(({ name }) => name) };
}

test('projects are kept as they were saved, the last saved first', async () => {
  const { list, save, rename, remove, flush, names } = openLibrary();
  expect(await list()).toEqual([]);
  const text = draft('Once');
  const saving = save(' Tale ', 'stories', text);
  const next = save('Book', 'audiobook', draft());
  // The save has begun but isn't awaited, so it has to have taken its own copy of the draft at the
  // call.
  text.script = 'Changed since';
  const [tale] = await Promise.all([saving, next]);
  expect(await names()).toEqual(['Book', 'Tale']);
  expect(tale).toMatchObject({ name: 'Tale', mode: 'stories', draft: { script: 'Once', projectId: tale.id } });

  // A new name leaves the project at its place; just a save moves it to the front.
  await rename(tale.id, 'Story');
  expect(await names()).toEqual(['Book', 'Story']);
  // Without an id as the last argument a new project is made, even though this draft still names
  // Tale as its project. With the id, as for Story 2 below, the old one is replaced.
  const copy = await save('Copy', 'stories', tale.draft);
  expect([copy.id === tale.id, copy.draft.projectId === copy.id]).toEqual([false, true]);
  await save('Story 2', 'stories', tale.draft, tale.id);
  expect(await names()).toEqual(['Story 2', 'Copy', 'Book']);

  void remove(tale.id);
  // An unknown id is no error, and flush waits for both removals.
  void remove('unknown');
  await flush();
  expect(await names()).toEqual(['Copy', 'Book']);
});

test('two windows that save at the same moment both find their projects there', async () => {
  const name = crypto.randomUUID() as DatabaseName;
  // Two libraries share one database, each with its own connection. If a save read the list and
  // wrote it back in separate transactions, one window would overwrite the projects of the other.
  const [one, other] = [1, 2].map(() => createProjectLibrary(createIndexedDbLongformStore(undefined, name)));
  const saved = Array.from({ length: 20 }, (_, index) => `Tale ${index}`);
  await Promise.all(saved.map((tale, index) => (index % 2 ? one! : other!).save(tale, 'stories', draft())));
  expect((await one!.list()).map((project) => project.name).toSorted()).toEqual(saved.toSorted());
});

test('a change that cannot be made leaves everything as it was, and the next one goes on', async () => {
  const { save, rename, remove, names } = openLibrary();
  const { id } = await save('Tale', 'stories', draft());
  // The five changes start together. The first four fail, and the rename behind them must still go
  // through, so a rejected change may not block those that wait.
  const failed = await Promise.allSettled([
    save('  ', 'stories', draft()),
    rename(id, ''),
    rename('gone', 'Tale'),
    save('Tale', 'stories', draft(), 'gone'),
    rename(id, 'Story'),
  ]);
  expect(failed.map((result) => (result.status === 'rejected' ? (result.reason as Error).message : 'done'))).toEqual([
    'Project name is required',
    'Project name is required',
    'Project no longer exists',
    'Project no longer exists',
    'done',
  ]);
  expect(await names()).toEqual(['Story']);
  await remove(id);
  // Saving under the id of a removed project is refused, so a late save can't bring it back.
  await expect(save('Tale', 'stories', draft(), id)).rejects.toThrow('Project no longer exists');
});

test('a damaged library is never written over, only cleared, or replaced by what was rescued', async () => {
  const { list, save, takeBack, clear, store, names } = openLibrary();
  const payload = { projects: [{ id: 'a', name: 'Tale', mode: 'poem', draft: draft() }] };
  // Written past the library, straight into the store, with a mode that isn't known. Even a save
  // of another project is refused then, as it would replace the damaged record.
  await store.write({ schema: 1, payload });
  await expect(list()).rejects.toThrow('Invalid project library');
  await expect(save('Book', 'stories', draft())).rejects.toThrow('Invalid project library');
  expect((await store.read())?.payload).toEqual(payload);
  const rescued = (name: string, updatedAt: number) =>
    ({ id: name, name, mode: 'stories', updatedAt, draft: draft() }) as const;
  await takeBack([rescued('Old', 1), rescued('New', 2)]);
  // A book that is already there isn't added twice, and the others stay. The order follows
  // updatedAt, so New with 2 stands before Old with 1.
  await takeBack([rescued('Old', 1)]);
  expect(await names()).toEqual(['New', 'Old']);
  await clear();
  expect(await list()).toEqual([]);
});

test('a book is deleted after its copy, which would else be offered as a lost one if the browser ended in between', async () => {
  const done = () => Promise.resolve();
  let left: string[] = [];
  // Notes which books the library still lists at the moment the copy goes. It may name `library`
  // before that is assigned, because it runs later, during the removal.
  const remove = async () => void (left = await library.names());
  const library = openLibrary({ follow: done, clear: done, list: () => Promise.resolve(new Map()), remove });
  const { id } = await library.save('Tale', 'stories', draft());
  await library.remove(id);
  expect([left, await library.names()]).toEqual([['Tale'], []]);
});
