/*
 * Checks what `clearStored` removes for the scopes 'content' and 'ui_prefs'. Data is laid down in
 * the places a scope can reach, which are IndexedDB, drafts, local storage and the queue of
 * pending writes, and then one scope after the other is cleared to see what is left.
 */
import { expect, test } from 'vitest';
import { clearStored } from '#page/lib/storage/clear-stored.ts';
import { openDatabase } from '#page/lib/storage/indexed-db.ts';
import { localStore, readDraft, writeDraft } from '#page/lib/storage/local-store.ts';
import { queueJsonWrite, startPersistence } from '#page/lib/storage/page-storage.ts';

test('a scope takes along what is its own, also what was about to be written, and nothing else', async () => {
  startPersistence('main');
  const projects = openDatabase('ondrelle.electron.longform.projects', ['projects']);
  await projects.run('readwrite', (storeOf) => storeOf('projects').put('A story', 'one'));
  writeDraft('new-voice', { name: 'Mara' });
  localStore.setItem('ondrelle.locale', 'de');
  localStore.setItem('ondrelle.nav-width', '300');
  localStore.setItem('ondrelle.secondary-sidebar.wide', '300');
  // This value is still in the queue when the scope is cleared, so the pending write has to go as
  // well, or it would bring the text back afterwards.
  queueJsonWrite('ondrelle.design.v1', () => ({ text: 'A deep voice' }));

  await clearStored('content');
  expect(readDraft('new-voice')).toBeUndefined();
  expect(await projects.run('readonly', (storeOf) => storeOf('projects').getAllKeys())).toEqual([]);
  expect(localStore.getItem('ondrelle.design.v1')).toBeNull();
  expect(localStore.getItem('ondrelle.locale')).toBe('de');

  await clearStored('ui_prefs');
  expect(localStore.getItem('ondrelle.locale')).toBeNull();
  expect(localStore.getItem('ondrelle.secondary-sidebar.wide')).toBeNull();
  // The width of the navigation belongs to neither scope and outlives both calls.
  expect(localStore.getItem('ondrelle.nav-width')).toBe('300');
});

test('of a script and its settings each goes with its own scope', async () => {
  const key = 'ondrelle.clone.settings.v1';
  const stored = { text: 'My script', direction: 'Softly', speed: 1.5, schema: 2 };
  // A missing key reads as null, so the last check tells a removed entry from an empty object.
  const left = () => JSON.parse(localStore.getItem(key) ?? 'null') as unknown;
  localStore.setItem(key, JSON.stringify(stored));
  await clearStored('ui_prefs');
  expect(left()).toEqual({ text: 'My script', direction: 'Softly' });
  // The first clearing took `speed` and `schema`, so the whole value is stored again before the
  // other scope is tried.
  localStore.setItem(key, JSON.stringify(stored));
  await clearStored('content');
  expect(left()).toEqual({ speed: 1.5, schema: 2 });
  await clearStored('ui_prefs');
  expect(left()).toBeNull();
});
