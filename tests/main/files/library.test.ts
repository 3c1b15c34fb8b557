/*
 * Checks how a folder is recognized as a library of the application: by what its files contain,
 * not by familiar names alone.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { isLibrary } from '#main/files/library.ts';

test('somebody’s own folder is no library, whatever its folders are called; one of the first version is', async () => {
  const own = await mkdtemp(join(tmpdir(), 'ondrelle-own-'));
  onTestFinished(() => rm(own, { recursive: true }));
  for (const name of ['voices', 'outputs', 'engines', 'scratch']) await mkdir(join(own, name));
  await writeFile(join(own, 'prefs.json'), '{}');
  // Path and JSON are plausible, but the entry has other fields than a stored voice.
  await writeFile(join(own, 'voices/voices.json'), '[{"id":"alto","singers":4}]');
  expect(isLibrary(own, await readdir(own))).toBe(false);

  const first = 'tests/media/version-0.1/data';
  // A single known folder of the first version is enough, whichever of the six it is.
  for (const name of ['voices', 'outputs', 'dub_projects', 'batch', 'calls', 'imports'])
    expect(isLibrary(first, [name]), name).toBe(true);
});
