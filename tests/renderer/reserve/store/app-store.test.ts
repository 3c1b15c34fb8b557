/*
 * Checks that the app store is a view over other stores: what is set through it lands in the store
 * that owns it, and what the owner holds is read back through it. Only what has no other owner
 * goes to local storage under the store's key. The stores are shared by the whole module, so a
 * test may start with what an earlier one left behind and has to put its own starting state in
 * place.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import { APP_STORE_KEY, useAppStore } from '#page/reserve/store/app-store.ts';
import { migrateAppStore } from '#page/reserve/store/migrate.ts';
import { dismissedNotes } from '#page/app/notices/dismissed-notes.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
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
  await vi.waitFor(() => expect(useAppStore.persist.hasHydrated()).toBe(true), 10_000);
  // What other tests have changed may still wait to be written, and would be read in place of what is stored here.
  for (const on of [false, true]) {
    // Whichever value the store held, one of the two is a change and has to be written. The loop
    // ends with true, so that setting false later is a change again.
    store().setAutoPlayPreview(on);
    await vi.waitFor(() => expect(localStorage.getItem(APP_STORE_KEY)).toContain(`"autoPlayPreview":${on}`), 10_000);
  }
});

test('what no home has is saved, and nothing else; what older versions saved stays', async () => {
  const { speed } = cloneSettingsStore.getState();
  const documents = createIndexedDbLongformStore();
  await documents.write({ schema: 1, revision: 3, payload: { script: 'Once upon a time' } });
  // The saved speed differs by 0.1 from the live one, so taking it over from the old state would
  // show. The two fields that follow are not owned by another store and must survive the version
  // change.
  const old = { speed: speed + 0.1, navStyle: 'top', galleryZone: 'mine' };
  localStorage.setItem(APP_STORE_KEY, JSON.stringify({ state: old, version: 9 }));
  await useAppStore.persist.rehydrate();
  expect(store()).toMatchObject({ speed, script: '', navStyle: 'top', galleryZone: 'mine' });
  store().setSpeed(1.2);
  store().setText('working state');
  store().setAutoPlayPreview(false);
  // This value serves as the signal that a write has happened. Only then does it mean anything
  // that the speed and the text, set just before it, are missing from local storage.
  await expect.poll(() => localStorage.getItem(APP_STORE_KEY)).toContain('"autoPlayPreview":false');
  expect(localStorage.getItem(APP_STORE_KEY)).not.toMatch(/speed|working state|script|longformPersistenceError/);
  // The document written at the start is still the one in the database: neither rehydrating nor
  // the write to local storage has touched it.
  expect((await documents.read())?.payload).toEqual({ script: 'Once upon a time' });
});

test('what has its home elsewhere is read there and changed there', async () => {
  store().setSteps(20);
  expect(cloneSettingsStore.getState().steps).toBe(20);
  // Rehydrating merges the saved state in once more. Changes made in the owning stores after that
  // must still show through, not be covered by copies from the merge.
  await useAppStore.persist.rehydrate();
  patchCloneSettings({ steps: null, speed: 0.8 });
  updateTheme({ mode: 'light', light: 'signal' });
  expect(store()).toMatchObject({ steps: null, speed: 0.8, theme: 'signal', locale: 'en' });
});

test('states of older versions, whatever is in them, are brought up to date', () => {
  // A state of null is treated like an empty one, so what comes out is just what the migration
  // fills in by itself.
  expect(migrateAppStore(null, 3)).toEqual({
    timingStrategy: 'concise',
    storyProjects: [],
    projectMode: 'stories',
    uiScaleConfigured: true,
  });
  // The 7 is no project and is dropped. The other entry gets a name and an output format, its
  // tracks become an empty list because 1 is no list, and the field mine, which the migration does
  // not know, is kept.
  const { storyProjects } = migrateAppStore({ storyProjects: [7, { id: 'a', tracks: 1, mine: 2 }] }, 4);
  expect(storyProjects).toMatchObject([{ id: 'a', name: 'Untitled', tracks: [], outputFormat: 'm4b', mine: 2 }]);
  // A state of version 8 passes through with nothing added, unlike the one of version 3 above.
  expect(migrateAppStore({ speed: 2 }, 8)).toEqual({ speed: 2 });
});

test('every field of a document, a voice, a dub and the view is that of its home', async () => {
  store().newProject('audiobook');
  store().setLongformOverrides({ seed: 7 });
  store().setScript('Chapter 1');
  expect(longformSession.getState().drafts.audiobook).toMatchObject({ script: 'Chapter 1', overrides: { seed: 7 } });
  await store().saveProject('Book');
  // The second save goes to the project that the first one made. It is renamed and not doubled,
  // which the library and the store's own list must both show.
  await store().saveProject('Book, again');
  expect(await projectLibrary.list()).toMatchObject([{ name: 'Book, again', mode: 'audiobook' }]);
  const [book, ...others] = store().storyProjects;
  expect([book?.name, others]).toEqual(['Book, again', []]);
  // Without an argument a new project is one of stories, even though an audiobook is open. It has
  // neither the script nor the seed, so the load that follows has to bring both back, along with
  // the mode.
  store().newProject();
  expect(store()).toMatchObject({ script: '', projectMode: 'stories', overrides: { seed: null } });
  await store().loadProject(book!.id);
  expect(store()).toMatchObject({ script: 'Chapter 1', projectMode: 'audiobook', overrides: { seed: 7 } });

  // One update has to reach two places in the draft: the plain attribute, and the pick that holds
  // the same value under its name.
  store().setVdStates((details) => ({ ...details, Gender: 'Female' }));
  expect(readDesignDraft()).toMatchObject({ attrs: { Gender: 'Female' }, picks: { Gender: { value: 'Female' } } });
  store().toggleFavoriteArchetype('a');
  expect([favorites.getState(), store().isFavoriteArchetype('a')]).toEqual([['a'], true]);
  // The scale does not come back as it was set: 1.2 is kept as 125 by the appearance store and
  // therefore read here as 1.25.
  store().setUiScale(1.2);
  store().setFont('system');
  expect(appearanceStore.getState()).toMatchObject({ scale: 125, font: 'system' });
  expect(store()).toMatchObject({ uiScale: 1.25, font: 'system' });
  // Dismissing a again moves it to the end instead of listing it twice, so a, b, a leaves b, a.
  for (const id of ['a', 'b', 'a']) store().dismissNotification(id);
  expect([dismissedNotes.getState(), store().dismissedNotificationIds]).toEqual([
    ['b', 'a'],
    ['b', 'a'],
  ]);

  store().setMode('dub');
  store().openVoiceProfile('a');
  // Opening a second profile from within the voice view must not replace the remembered mode. It
  // stays dub; were it overwritten with voice, closing the profile would lead back to the view
  // being closed.
  store().openVoiceProfile('b');
  expect(workspaceStore.getState()).toMatchObject({ panel: 'voice', editingProfileId: 'b' });
  expect(store()).toMatchObject({ mode: 'voice', modeBeforeVoice: 'dub' });
  store().closeVoiceProfile();
  expect([store().mode, location.hash]).toEqual(['dub', '#/dub']);
});

test('a story becomes an audiobook with all that it has, but never in the place of unsaved work', () => {
  const drafts = () => longformSession.getState().drafts;
  // The test before leaves a loaded script in the audiobook draft. Starting both drafts anew gives
  // the first conversion a free place to go to.
  store().newProject('audiobook');
  store().newProject('stories');
  store().setScript('A tale');
  store().convertMode('audiobook');
  expect([store().projectMode, store().script, drafts().stories.script]).toEqual(['audiobook', 'A tale', '']);
  store().newProject('stories');
  store().setScript('Another');
  // The audiobook draft still holds "A tale" from the first conversion, and nobody has saved it.
  // The second conversion therefore does nothing: the mode stays stories and the older text stays
  // where it is.
  store().convertMode('audiobook');
  expect([store().projectMode, drafts().audiobook.script]).toEqual(['stories', 'A tale']);
});

test('how far the dub is, its project and its words are those that the page shows', () => {
  dubSession.setState({ jobId: 'film', phase: 'preparing', event: { type: 'demucs', percent: 40 } });
  expect(store()).toMatchObject({ dubPrepStage: 'demucs', dubPrepProgress: { percent: 40, etaS: null } });
  // The counts are merged into the running event, whose type remains demucs. Replacing the event
  // would lose the stage that the page shows.
  store().setDubProgress({ current: 1, total: 4, text: 'Hello' });
  expect(dubSession.getState().event).toMatchObject({ type: 'demucs', current: 1, total: 4 });
  store().setActiveProject('p', 'Film');
  expect(dubSession.getState()).toMatchObject({ project: { id: 'p', name: 'Film' }, isSaved: false });
  const term = { id: 't', source: 'ship', target: 'Schiff' };
  // The terms are read from the query cache under the id of the current job. After the reset there
  // is no job any more, so the list comes out empty.
  queryClient.setQueryData(queryKeys.glossary('film'), [term]);
  expect(store().glossaryTerms).toEqual([term]);
  store().resetDubState();
  expect(store()).toMatchObject({ dubPrepStage: null, activeProjectId: null, glossaryTerms: [] });
});

test('dictation is set in the backend, and as before where that refuses', async () => {
  // No route is answered here, so the change has to fail. The new mode shows at once, before the
  // request has ended, and is taken back once it fails; the promise itself still resolves.
  answerRequests({});
  const change = store().setDictationMode('hold');
  expect(store().dictationMode).toBe('hold');
  await change;
  expect(store().dictationMode).toBe('toggle');
  // Preferences from the backend are not shown unchecked: "shout" is no mode, so the store falls
  // back to toggle.
  queryClient.setQueryData(queryKeys.dictationPrefs, { enabled: false, mode: 'shout', model_id: '' });
  expect(store()).toMatchObject({
    dictationEnabled: false,
    dictationMode: 'toggle',
    dictationModelId: 'sherpa-whisper-tiny',
  });
  vi.unstubAllGlobals();
});

test('another target language takes up its own words and keeps those of the old one', () => {
  const line = { id: '1', text: 'Hello', text_original: 'Hello', start: 0, end: 1 };
  store().switchDubLangCode('en');
  store().setDubSegments([line]);
  // The words now differ from text_original. That makes it visible below that Portuguese starts
  // from the original "Hello" and not from the edited "Hello there".
  store().setDubSegments(([first]) => [{ ...first!, text: 'Hello there' }]);
  store().setDubDialect('pt-br');
  store().switchDubLangCode('pt');
  expect(store()).toMatchObject({ dubDialect: 'pt-br', dubSegments: [{ text: 'Hello' }] });
  store().setDubSegments(([first]) => [{ ...first!, text: 'Olá', merge_parts: [] }]);
  // Going back restores the English words as they were left. The dialect pt-br and the
  // merge_parts, both set for Portuguese, must not come along.
  store().switchDubLangCode('en');
  expect(dubSession.getState()).toMatchObject({ target: 'English' });
  expect(store().dubSegments).toMatchObject([{ text: 'Hello there' }]);
  expect(store().dubDialect).toBeUndefined();
  expect(store().dubSegments[0]).not.toHaveProperty('merge_parts');
  // The preset is stored on the segment itself, and the store shows it as a map from segment id to
  // preset. The session also keeps the original words, under the name source.
  store().setSegmentEffectPreset('1', 'radio');
  expect(dubSession.getState().segments[0]).toMatchObject({ source: 'Hello', effect_preset: 'radio' });
  expect(store().segmentEffectPresets).toEqual({ 1: 'radio' });
});

test('support is asked for seldom', () => {
  const day = 86_400_000;
  // Times are given in days and the answer is reduced to its reason. Three plain successes fall
  // under the grace, while the first clone is a milestone that gets past it.
  const success = (at: number, kind = 'other') => store().recordDonationSuccess(kind, at * day).reason;
  expect([success(0), success(0), success(0), success(0, 'clone')]).toEqual([
    'grace',
    'grace',
    'grace',
    'milestone:first-clone',
  ]);
  store().markDonationShown('first-clone', 0);
  // On day 99 the cooldown is long over, yet the session in which the request was shown allows no
  // second one until it is reset.
  expect(success(99)).toBe('session-cap');
  store().resetDonationSession();
  // Counted from the showing on day 0, 6.9 days are too few and 7 are enough. The clone milestone
  // has been used up, so day 7 gives a plain success, and day 30 brings the next milestone.
  expect([success(6.9, 'clone'), success(7, 'clone'), success(30)]).toEqual([
    'cooldown',
    'success',
    'milestone:sustained-30d',
  ]);
});
