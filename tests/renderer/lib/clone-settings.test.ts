/*
 * Covers the stored settings for cloning on their way from raw text to the store and back. Parsing
 * mends a record value by value, persistence writes the store's state under one key, and a change
 * of that key by another window is merged into the store. The last test needs its steps in order,
 * since persistence stays started and the store keeps its state.
 */
import { expect, test } from 'vitest';
import {
  CLONE_SETTINGS_STORAGE_KEY,
  cloneSettingsStore,
  DEFAULT_CLONE_SETTINGS,
  parsePersistedCloneSettings,
  patchCloneSettings,
  type CloneSettings,
} from '#page/lib/clone-settings.ts';
import { notifyStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { flushPendingWrites, startPersistence } from '#page/lib/storage/page-storage.ts';

const parse = (record: object, options?: { migrateLegacySteps: boolean }) =>
  parsePersistedCloneSettings(JSON.stringify(record), options);

test('a stored value that makes no sense falls back alone', () => {
  // Five values are refused here: 20 bits, a vector with 1.2 in it, the alpha 0.61, a direction of
  // 501 characters and a profile id that is a number. Each is replaced by its default without
  // touching its neighbours, and the unknown key vanishes.
  const stored = {
    text: 'Hello',
    wavBits: 20,
    emotionVector: [0, 0, 0, 0, 0, 0, 0, 1.2],
    emotionAlpha: 0.61,
    direction: 'x'.repeat(501),
    selectedProfileId: 7,
    speed: 100,
    unknown: 1,
  };
  expect(parse(stored)).toEqual({ ...DEFAULT_CLONE_SETTINGS, text: 'Hello', speed: 100 });
  // Nothing stored, broken JSON and JSON that isn't an object all give the full defaults instead
  // of an exception.
  for (const raw of [null, '', 'null', '[]', '5', '{']) {
    expect(parsePersistedCloneSettings(raw)).toEqual(DEFAULT_CLONE_SETTINGS);
  }
});

test('the former default of 16 steps becomes best quality once, a chosen 16 stays', () => {
  // Without a schema number, 16 can't be told from the old default and becomes null, while 24 must
  // have been chosen. The option or a record with schema 2 switches the conversion off.
  expect(parse({ steps: 16 }).steps).toBeNull();
  expect(parse({ steps: 24 }).steps).toBe(24);
  expect(parse({ steps: 16 }, { migrateLegacySteps: false }).steps).toBe(16);
  expect(parse({ steps: 16, schema: 2 }).steps).toBe(16);
});

/** No value as it is by default: one that isn't stored comes back as another. */
const chosen: CloneSettings = {
  text: 'Good evening',
  language: 'German',
  selectedProfileId: 'p',
  refText: 'Said',
  instruct: 'whisper',
  direction: 'slowly',
  emotionMode: 'vector',
  emotionText: 'glad',
  emotionAlpha: 0.5,
  emotionVector: [1, 0, 0, 0, 0, 0, 0, 0],
  steps: 20,
  wavBits: 24,
  effectPreset: 'raw',
  presetVoice: 'Nova',
  cfg: 3,
  speed: 1.5,
  tShift: 0.2,
  posTemp: 6,
  classTemp: 1,
  layerPenalty: 4,
  denoise: false,
  postprocess: false,
  duration: '12',
  durationText: 'Good evening',
  autoPlay: true,
  showOverrides: true,
};

test('every choice is stored, and what another window stores is taken over', () => {
  patchCloneSettings(chosen);
  startPersistence('main');
  // Writes are gathered and come later; this brings them about now, so that the next line finds
  // them in storage.
  flushPendingWrites();
  const stored = parsePersistedCloneSettings(localStorage.getItem(CLONE_SETTINGS_STORAGE_KEY));
  expect(stored).toEqual(chosen);
  // Parsing fills in defaults, so a setting missing from storage would go unnoticed if `chosen`
  // had it at its default. This makes a new setting fail here until it is given another value
  // above.
  for (const [key, value] of Object.entries(DEFAULT_CLONE_SETTINGS)) expect(stored).not.toHaveProperty(key, value);

  // Browsers don't send a storage event to the window that wrote, so the notice is given by hand.
  const writeElsewhere = (settings: object) => {
    localStorage.setItem(CLONE_SETTINGS_STORAGE_KEY, JSON.stringify(settings));
    notifyStorageKey(CLONE_SETTINGS_STORAGE_KEY);
  };
  // The record has no schema number, yet its 16 steps stay: the conversion of the old default
  // isn't applied to what another window writes.
  writeElsewhere({ text: 'Elsewhere', steps: 16 });
  expect(cloneSettingsStore.getState()).toMatchObject({ text: 'Elsewhere', steps: 16 });
  // What is being typed here isn't written yet.
  patchCloneSettings({ text: 'Here' });
  // Merged value by value: the text with a write still pending here is kept, the steps are taken
  // from the other window.
  writeElsewhere({ text: 'Elsewhere', steps: 20 });
  expect(cloneSettingsStore.getState()).toMatchObject({ text: 'Here', steps: 20 });
});
