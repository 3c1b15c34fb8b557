import { beforeAll, expect, test, vi } from 'vitest';
import { APP_STORE_KEY, useAppStore } from '#page/reserve/store/app-store.ts';
import { migrateAppStore } from '#page/reserve/store/migrate.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { workspaceStore } from '#page/lib/layout/workspace-layout.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';
import { projectLibrary } from '#page/lib/longform/project-library.ts';
import { appearanceStore } from '#page/lib/theme/appearance.ts';
import { readDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { favorites } from '#page/lib/voices/favorites.ts';
import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { updateTheme } from '#page/lib/theme/theme.ts';
import { createIndexedDbLongformStore } from '#page/lib/storage/indexed-db-longform-store.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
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

test('every field of a document, a voice, a dub and the view is that of its home', async () => {
  store().newProject('audiobook');
  store().setLongformOverrides({ seed: 7 });
  store().setScript('Chapter 1');
  expect(longformSession.getState().drafts.audiobook).toMatchObject({ script: 'Chapter 1', overrides: { seed: 7 } });
  await store().saveProject('Book');
  await store().saveProject('Book, again');
  expect(await projectLibrary.list()).toMatchObject([{ name: 'Book, again', mode: 'audiobook' }]);
  const [book, ...others] = store().storyProjects;
  expect([book?.name, others]).toEqual(['Book, again', []]);
  store().newProject();
  expect(store()).toMatchObject({ script: '', projectMode: 'stories', overrides: { seed: null } });
  await store().loadProject(book!.id);
  expect(store()).toMatchObject({ script: 'Chapter 1', projectMode: 'audiobook', overrides: { seed: 7 } });

  store().setVdStates((details) => ({ ...details, Gender: 'Female' }));
  expect(readDesignDraft()).toMatchObject({ attrs: { Gender: 'Female' }, picks: { Gender: { value: 'Female' } } });
  store().toggleFavoriteArchetype('a');
  expect([favorites.getState(), store().isFavoriteArchetype('a')]).toEqual([['a'], true]);
  store().setUiScale(1.2);
  expect([appearanceStore.getState().scale, store().uiScale]).toEqual([125, 1.25]);

  store().setMode('dub');
  store().openVoiceProfile('a');
  store().openVoiceProfile('b');
  expect(workspaceStore.getState()).toMatchObject({ panel: 'voice', editingProfileId: 'b' });
  expect(store()).toMatchObject({ mode: 'voice', modeBeforeVoice: 'dub' });
  store().closeVoiceProfile();
  expect([store().mode, location.hash]).toEqual(['dub', '#/dub']);
});

test('dictation is set in the backend, and as before where that refuses', async () => {
  answerRequests({});
  const change = store().setDictationMode('hold');
  expect(store().dictationMode).toBe('hold');
  await change;
  expect(store().dictationMode).toBe('toggle');
  vi.unstubAllGlobals();
});

test('another target language takes up its own words and keeps those of the old one', () => {
  const line = { id: '1', text: 'Hello', text_original: 'Hello', start: 0, end: 1 };
  store().switchDubLangCode('en');
  store().setDubSegments([line]);
  store().setDubSegments(([first]) => [{ ...first!, text: 'Hello there' }]);
  store().setDubDialect('pt-br');
  store().switchDubLangCode('pt');
  expect(store()).toMatchObject({ dubDialect: 'pt-br', dubSegments: [{ text: 'Hello' }] });
  store().setDubSegments(([first]) => [{ ...first!, text: 'Olá', merge_parts: [] }]);
  store().switchDubLangCode('en');
  expect(dubSession.getState()).toMatchObject({ target: 'English' });
  expect(store().dubSegments).toMatchObject([{ text: 'Hello there' }]);
  expect(store().dubDialect).toBeUndefined();
  expect(store().dubSegments[0]).not.toHaveProperty('merge_parts');
  store().setSegmentEffectPreset('1', 'radio');
  expect(dubSession.getState().segments[0]).toMatchObject({ source: 'Hello', effect_preset: 'radio' });
  expect(store().segmentEffectPresets).toEqual({ 1: 'radio' });
});

test('support is asked for seldom', () => {
  const day = 86_400_000;
  const success = (at: number, kind = 'other') => store().recordDonationSuccess(kind, at * day).reason;
  expect([success(0), success(0), success(0), success(0, 'clone')]).toEqual([
    'grace',
    'grace',
    'grace',
    'milestone:first-clone',
  ]);
  store().markDonationShown('first-clone', 0);
  expect(success(99)).toBe('session-cap');
  store().resetDonationSession();
  expect([success(6.9, 'clone'), success(7, 'clone'), success(30)]).toEqual([
    'cooldown',
    'success',
    'milestone:sustained-30d',
  ]);
});
