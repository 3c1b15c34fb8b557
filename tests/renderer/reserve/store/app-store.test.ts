import { beforeAll, expect, test, vi } from 'vitest';
import { APP_STORE_KEY, useAppStore } from '#page/reserve/store/app-store.ts';
import { migrateAppStore } from '#page/reserve/store/migrate.ts';
import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { updateTheme } from '#page/lib/theme/theme.ts';
import { createIndexedDbLongformStore } from '#page/lib/storage/indexed-db-longform-store.ts';
import { startPersistence } from '#page/lib/storage/page-storage.ts';

const store = () => useAppStore.getState();
beforeAll(async () => {
  startPersistence('main');
  await vi.waitFor(() => expect(useAppStore.persist.hasHydrated()).toBe(true));
});

test('what the store calls saved is saved, and nothing else', async () => {
  store().setSpeed(1.5);
  store().setText('working state');
  store().setScript('Once upon a time');
  const documents = createIndexedDbLongformStore();
  await expect.poll(async () => (await documents.read())?.payload['script']).toBe('Once upon a time');
  await expect.poll(() => localStorage.getItem(APP_STORE_KEY)).toContain('"speed":1.5');
  expect(localStorage.getItem(APP_STORE_KEY)).not.toMatch(/working state|Once upon a time|longformPersistenceError/);
  await useAppStore.persist.rehydrate();
  expect(store()).toMatchObject({ script: 'Once upon a time', speed: 1.5, longformPersistenceError: false });
});

test('what has its home elsewhere is read there and changed there', async () => {
  store().setSteps(20);
  expect(cloneSettingsStore.getState().steps).toBe(20);
  await useAppStore.persist.rehydrate();
  patchCloneSettings({ steps: null, speed: 0.8 });
  updateTheme({ mode: 'light', light: 'signal' });
  expect(store()).toMatchObject({ steps: null, speed: 0.8, theme: 'signal', locale: 'en' });
});

test('states of older versions, whatever is in them, are brought up to date', () => {
  expect(migrateAppStore(null, 3)).toEqual({
    timingStrategy: 'concise',
    storyProjects: [],
    projectMode: 'stories',
    uiScaleConfigured: true,
  });
  const { storyProjects } = migrateAppStore({ storyProjects: [7, { id: 'a', tracks: 1, mine: 2 }] }, 4);
  expect(storyProjects).toMatchObject([{ id: 'a', name: 'Untitled', tracks: [], outputFormat: 'm4b', mine: 2 }]);
  expect(migrateAppStore({ speed: 2 }, 8)).toEqual({ speed: 2 });
});

test('a project keeps the whole document, and closing a profile leads back to where the first was opened', () => {
  store().newProject('audiobook');
  store().setLongformOverrides({ seed: 7 });
  store().setScript('Chapter 1');
  store().saveProject('Book');
  store().saveProject('Book, again');
  const [book, ...others] = store().storyProjects;
  expect([book?.name, others]).toEqual(['Book, again', []]);
  store().newProject();
  expect(store()).toMatchObject({ script: '', projectMode: 'stories', overrides: { seed: null } });
  store().loadProject(book!.id);
  expect(store()).toMatchObject({ script: 'Chapter 1', projectMode: 'audiobook', overrides: { seed: 7 } });

  store().openVoiceProfile('a');
  store().openVoiceProfile('b');
  store().closeVoiceProfile();
  expect(store().mode).toBe('launchpad');
});

test('another target language takes up its own words and keeps those of the old one', () => {
  const cue = { id: 'c1', text: 'Hello' };
  store().setDubSegments([{ id: '1', text: 'Hello', text_original: 'Hello', srt_source: cue, cue_source_id: 'c1' }]);
  store().setDubSegments(([line]) => [{ ...line!, text: 'Hello there' }]);
  expect(store().dubSegments[0]).not.toHaveProperty('cue_source_id');
  store().setDubDialect('pt-br');
  store().switchDubLangCode('pt-BR');
  expect(store().dubDialect).toBe('pt-br');
  store().setDubSegments(([line]) => [{ ...line!, text: 'Olá', merge_parts: [] }]);
  store().switchDubLangCode('en');
  expect(store()).toMatchObject({ dubDialect: '', dubSegments: [{ text: 'Hello there' }] });
  expect(store().dubSegments[0]).not.toHaveProperty('merge_parts');
});
