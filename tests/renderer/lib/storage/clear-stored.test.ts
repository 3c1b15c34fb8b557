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
  queueJsonWrite('ondrelle.design.v1', () => ({ text: 'A deep voice' }));

  await clearStored('content');
  expect(readDraft('new-voice')).toBeUndefined();
  expect(await projects.run('readonly', (storeOf) => storeOf('projects').getAllKeys())).toEqual([]);
  expect(localStore.getItem('ondrelle.design.v1')).toBeNull();
  expect(localStore.getItem('ondrelle.locale')).toBe('de');

  await clearStored('ui_prefs');
  expect(localStore.getItem('ondrelle.locale')).toBeNull();
  expect(localStore.getItem('ondrelle.nav-width')).toBe('300');
});
