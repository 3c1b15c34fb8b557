import { expect, test } from 'vitest';
import {
  CLONE_SETTINGS_STORAGE_KEY,
  cloneSettingsStore,
  DEFAULT_CLONE_SETTINGS,
  parsePersistedCloneSettings,
  patchCloneSettings,
  resetVoiceControls,
  serializeCloneSettings,
} from '#page/lib/clone-settings.ts';
import { notifyStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { flushPendingWrites, startPersistence } from '#page/lib/storage/page-storage.ts';

const parse = (record: object, options?: { migrateLegacySteps: boolean }) =>
  parsePersistedCloneSettings(JSON.stringify(record), options);

test('a stored value that makes no sense falls back alone', () => {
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
  for (const raw of [null, '', 'null', '[]', '5', '{']) {
    expect(parsePersistedCloneSettings(raw)).toEqual(DEFAULT_CLONE_SETTINGS);
  }
});

test('the former default of 16 steps becomes best quality once, a chosen 16 stays', () => {
  expect(parse({ steps: 16 }).steps).toBeNull();
  expect(parse({ steps: 24 }).steps).toBe(24);
  expect(parse({ steps: 16 }, { migrateLegacySteps: false }).steps).toBe(16);
  const chosen = serializeCloneSettings({ ...DEFAULT_CLONE_SETTINGS, steps: 16 });
  expect(parsePersistedCloneSettings(chosen).steps).toBe(16);
});

test('changes are stored, and what another window stores is taken over', () => {
  patchCloneSettings({ text: 'Good evening', speed: 1.5 });
  resetVoiceControls();
  startPersistence('main');
  flushPendingWrites();
  const raw = localStorage.getItem(CLONE_SETTINGS_STORAGE_KEY);
  expect(parsePersistedCloneSettings(raw)).toEqual({ ...DEFAULT_CLONE_SETTINGS, text: 'Good evening' });

  localStorage.setItem(CLONE_SETTINGS_STORAGE_KEY, JSON.stringify({ text: 'Elsewhere', steps: 16 }));
  notifyStorageKey(CLONE_SETTINGS_STORAGE_KEY);
  expect(cloneSettingsStore.getState()).toMatchObject({ text: 'Elsewhere', steps: 16 });
});
