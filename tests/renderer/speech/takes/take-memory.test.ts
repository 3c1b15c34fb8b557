/*
 * Checks how the settings of a take are stored, and how a take, a transcript or another voice
 * replaces the composer's script without losing it. Settings go into localStorage under the id of
 * the take; reuse joins them with what the history says and puts the result into the clone
 * settings. What was replaced is reached through scriptBefore and handed to restoreWithScript. The
 * tests share these stores, and only localStorage is emptied between them.
 */
import { beforeEach, expect, test } from 'vitest';
import { rememberTake, reuseTake, TAKE_SETTINGS_KEY, takeSettings } from '#page/speech/takes/take-memory.ts';
import { cloneSettingsStore, DEFAULT_CLONE_SETTINGS, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { referenceStore, setClipAside, setReferenceFile } from '#page/lib/voices/reference-clip.ts';
import { restoreWithScript, scriptBefore } from '#page/speech/composer/replaced-script.ts';
import { speakTranscript } from '#page/speech/composer/speak-transcript.ts';
import { chooseCloneVoice } from '#page/speech/voices/choose-clone-voice.ts';
import { toneUrl } from '#tests/support/page/tone.ts';
import { voice } from '#tests/support/page/voices.ts';

beforeEach(() => localStorage.clear());

const settings = { ...DEFAULT_CLONE_SETTINGS, speed: 1.5 };
const stored = () => JSON.parse(localStorage.getItem(TAKE_SETTINGS_KEY) ?? '{}') as Record<string, unknown>;

test('the newest takes are remembered, whatever their ids look like', () => {
  for (let take = 0; take < 200; take++) rememberTake(`a${take}`, settings);
  // Writing a0 again doesn't make it a new take: it is still the first to go when the next id
  // makes 201.
  rememberTake('a0', { ...settings, speed: 2 });
  // JavaScript lists keys that look like whole numbers before the others, so the order of the
  // object can't tell which take is the oldest.
  rememberTake('12345678', settings);
  expect(Object.keys(stored())).toHaveLength(200);
  expect(takeSettings({ id: '12345678', text: '' }).speed).toBe(1.5);
  expect(stored()['a0']).toBeUndefined();
  // It would be the next to go if the object's own order counted.
  rememberTake('b', settings);
  expect(stored()).toHaveProperty('12345678');
  expect(stored()).not.toHaveProperty('a1');
});

test('long scripts do not fill the storage', () => {
  // A hundred scripts of 100,000 letters are ten million, more than browsers usually allow a page
  // in localStorage, so the settings can't be kept with their whole text.
  for (let take = 0; take < 100; take++) rememberTake(`a${take}`, { ...settings, text: 'a'.repeat(100_000) });
  expect(Object.keys(stored())).toHaveLength(100);
});

// The first two are valid JSON but no record of takes, so a new record replaces them. The third
// can't be parsed and has to stay as it was, letter by letter.
test.each([
  ['[]', ['new']],
  ['5', ['new']],
  ['broken', null],
])('a memory of %s is replaced only when it can be read', (before, after) => {
  localStorage.setItem(TAKE_SETTINGS_KEY, before);
  rememberTake('new', settings);
  if (after) expect(Object.keys(stored())).toEqual(after);
  else expect(localStorage.getItem(TAKE_SETTINGS_KEY)).toBe(before);
});

test('a take comes back as it was made', () => {
  // The emotion text is a single blank, which counts as no words.
  rememberTake('felt', { ...settings, instruct: 'male', direction: 'slowly', emotionMode: 'text', emotionText: ' ' });
  const history = {
    id: 'felt',
    text: 'Words',
    language: 'English',
    chosen_language: 'Auto',
    instruct: 'male, slowly',
    profile_id: 'p',
  };
  // The chosen language wins over the one in the history's language field: "Auto" comes back, not
  // "English".
  expect(takeSettings(history)).toMatchObject({
    text: 'Words',
    language: 'Auto',
    selectedProfileId: 'p',
    refText: '',
    speed: 1.5,
    // The history joins style and direction; an emotion without words was none.
    instruct: 'male',
    direction: 'slowly',
    emotionMode: 'none',
  });
  // Nothing is known of it but the history, so all other controls stay.
  expect(takeSettings({ ...history, id: 'unknown' })).not.toHaveProperty('speed');
});

test('a take from an unsaved clip leaves no voice chosen', async () => {
  await setReferenceFile(new File([await (await fetch(toneUrl())).blob()], 'clip.wav'));
  expect(referenceStore.getState().file).not.toBeNull();
  // This take names no profile, so the clip has to go too, or the old voice would seem to belong
  // to it.
  reuseTake({ id: 'x', text: 'Again' });
  expect(referenceStore.getState().file).toBeNull();
  expect(cloneSettingsStore.getState()).toMatchObject({ text: 'Again', selectedProfileId: null });
});

test('whatever was reused in a row, the own script, its voice and its clip come back', async () => {
  await setReferenceFile(new File([await (await fetch(toneUrl())).blob()], 'clip.wav'));
  patchCloneSettings({ text: 'My own', refText: 'said', speed: 1.5 });
  for (let take = 0; take < 12; take++) reuseTake({ id: 'x', text: `Take ${take}` });
  speakTranscript('A transcript', 'en');
  // Each step has to use up what it restores, or this loop would not end.
  while (scriptBefore() !== undefined) restoreWithScript(scriptBefore()!);
  expect(cloneSettingsStore.getState()).toMatchObject({ text: 'My own', refText: 'said', speed: 1.5 });
  expect(referenceStore.getState().file?.name).toBe('clip.wav');
});

test('what was typed about a voice can be brought back after another was chosen', () => {
  // The test before this one ends with its clip still in the store.
  setClipAside();
  patchCloneSettings({ text: 'My own', selectedProfileId: null, instruct: 'A shy boy' });
  chooseCloneVoice(voice('Ida'));
  // Of her nothing was typed, so there is nothing to bring back.
  patchCloneSettings({ refText: '' });
  chooseCloneVoice(voice('Ben'));
  // Leaving Ida put nothing aside, so the step back from Ben leads to the state before her.
  restoreWithScript(scriptBefore()!);
  expect(cloneSettingsStore.getState()).toMatchObject({ selectedProfileId: null, instruct: 'A shy boy' });
});
