/*
 * Writes a prefs.json in which sound and senseless values stand side by side, reads it through
 * Preferences, changes it and looks at the file again. A value that makes no sense is missing or
 * replaced in the choices, but stays in the file. The second test hands chooseTools an unknown
 * program and still expects findTool to work.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { chooseTools, findTool } from '#speech/media/tools.ts';
import type { ToolChoices } from '#speech/state/choices.ts';
import { Preferences } from '#speech/state/preferences.ts';

test('a choice that makes no sense costs only itself, and stays for a version that can read it', async () => {
  const dataDir = await mkdtemp(join(tmpdir(), 'ondrelle-preferences-'));
  onTestFinished(() => rm(dataDir, { recursive: true }));
  const stored = {
    theme_of_a_newer_version: 'dusk',
    models_dir: 7,
    local_models: { one: join(dataDir, 'mine'), two: null },
    performance: { global: 'swifter', tts: 'fast' },
    terms: { 'a/model': [{ action: 'sold' }, { action: 'accepted', at: '', fingerprint: 'f', app_version: '1' }] },
    client_voices: [null, { client_id: 'desk' }],
    dictation: { enabled: 'yes', prompt: 'Brandt' },
    history_cap: '250',
    environment: { KESTRANE_GENERATE_TIMEOUT_S: 900, AWS_REGION: null },
  };
  const path = join(dataDir, 'prefs.json');
  await writeFile(path, JSON.stringify(stored));
  const preferences = new Preferences(dataDir);
  // 'swifter' falls back to 'auto', '250' becomes 250 and 900 becomes '900'. In lists and maps
  // only the broken entry is lost, not its neighbours.
  const read = {
    theme_of_a_newer_version: 'dusk',
    local_models: { one: join(dataDir, 'mine') },
    performance: { global: 'auto', tts: 'fast' },
    terms: { 'a/model': [{ action: 'accepted', at: '', fingerprint: 'f', app_version: '1' }] },
    client_voices: [{ client_id: 'desk', label: null, profile_id: null }],
    dictation: { prompt: 'Brandt' },
    history_cap: 250,
    environment: { KESTRANE_GENERATE_TIMEOUT_S: '900' },
  };
  expect(preferences.choices).toEqual(read);
  // The callback gets the choices as read, so the spread environment has no AWS_REGION. Its null
  // must survive in the file all the same.
  await preferences.change(({ environment }) => ({
    history_cap: 5,
    environment: { ...environment, AWS_PROFILE: 'a' },
  }));
  expect(preferences.choices).toMatchObject({ ...read, history_cap: 5 });
  // Of folders inside the data folder the way from there is kept.
  expect(JSON.parse(await readFile(path, 'utf8'))).toEqual({
    ...stored,
    local_models: { one: 'mine', two: null },
    history_cap: 5,
    environment: { KESTRANE_GENERATE_TIMEOUT_S: '900', AWS_REGION: null, AWS_PROFILE: 'a' },
  });
});

test('a media program that only a newer version knows keeps nobody from finding the others', () => {
  // findTool is not given the choices, so they last beyond the call and are reset for later tests.
  onTestFinished(() => chooseTools());
  chooseTools({ ffmpeg: 'system', ffplay: null } as ToolChoices);
  expect(() => findTool('ffprobe')).not.toThrow();
});
