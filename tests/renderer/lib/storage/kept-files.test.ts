/*
 * Lets several windows keep sounds under the same name in one database and checks that none
 * replaces another's. Each window writes in its own storage first, and its `flush` brings that to
 * the database. Results are read through windows opened afterwards, which have only what got
 * there.
 */
import { expect, test, vi } from 'vitest';
import { keepSound } from '#page/lib/recording/kept-sound.ts';
import { openDatabase } from '#page/lib/storage/indexed-db.ts';
import { JOURNAL_STORES } from '#page/lib/storage/journal.ts';
import { keptFile, keptFiles } from '#page/lib/storage/kept-files.ts';
import { openStorageWindow } from '#tests/support/page/storage-window.ts';

vi.mock('#page/lib/storage/local-store.ts', { spy: true });

const database = openDatabase('ondrelle.kept', JOURNAL_STORES);

test('what several windows keep at the same time is all there afterwards, until it is let go', async () => {
  const open = async () => {
    const { here, flush } = await openStorageWindow(database);
    return { here, flush, kept: here(() => keptFiles('waiting-speech', keptFile)) };
  };
  // Opens a new window for each look, so the names come from the database and not from the memory
  // of a window that kept them.
  const names = async () => (await open()).kept.getAll().map(({ file }) => file.name);
  const sound = (name: string, lastModified: number) => ({
    id: crypto.randomUUID(),
    file: new File([name], name, { lastModified }),
  });

  const [one, other] = [await open(), await open()];
  const first = sound('first', 1);
  one.here(() => one.kept.keep(first));
  other.here(() => other.kept.keep(sound('second', 2)));
  await Promise.all([one.flush(), other.flush()]);
  // The sound with the later `lastModified` comes first, whichever window was done sooner.
  expect(await names()).toEqual(['second', 'first']);
  one.here(() => one.kept.letGo(first));
  await one.flush();
  expect(await names()).toEqual(['second']);
});

test('so are recordings that were cut off at the same place', async () => {
  // Ends a recording and leaves it without anyone taking it up, which makes it one to be offered
  // again.
  const leave = async (window: Awaited<ReturnType<typeof openStorageWindow>>, words: string) => {
    window.here(() => {
      const kept = keepSound({ draft: 'recorded-speech' });
      kept.begin();
      kept.add(new Blob([words]));
      kept.end();
      kept.leave();
    });
    await window.flush();
  };
  const [one, other] = [await openStorageWindow(database), await openStorageWindow(database)];
  await leave(one, 'Dear Ines');
  await leave(other, 'Dear Tom');
  const { here } = await openStorageWindow(database);
  const takeUp = () => new Blob(here(() => keepSound({ draft: 'recorded-speech' }).takeUp())).text();
  // Each call takes one recording away, so the third finds nothing and gives an empty text. Which
  // window's comes first isn't settled, hence the sorting.
  expect([await takeUp(), await takeUp(), await takeUp()].toSorted()).toEqual(['', 'Dear Ines', 'Dear Tom']);
});
