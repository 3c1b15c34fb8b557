/*
 * Checks how the news of one version is cut out of a changelog, and how the service copies its
 * data when the folder was last used by another version. The second test starts the service three
 * times on the same folder and tells the copies apart by the text in one list.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { version } from '../../package.json';
import { newsOf } from '#speech/changelog.ts';
import { startSpeech } from '#tests/support/speech.ts';

interface Backup {
  available: boolean;
  latest: { created_at: number; path: string; size_bytes: number } | null;
}

test('a version is published with its news, whether its heading has a date or not', () => {
  const list = '# All\n\n## 1.10.0 (2026-11-18)\n\nNew\n\n### More\n\n- this\n\n## 1.1.0\n\nOld\n';
  expect(newsOf('1.10.0', list)).toBe('New\n\n### More\n\n- this');
  expect(newsOf('1.1.0', list)).toBe('Old');
  // Both headings begin with 1.1, yet only a whole version number matches.
  expect(newsOf('1.1', list)).toBeUndefined();
});

test('a new version copies all lists before it changes them, once, and says what it has brought', async () => {
  const first = await startSpeech();
  const { dataDir } = first;
  const ask = (speech: typeof first) => speech.json<Backup>('/api/settings/db-backup');
  expect(await ask(first)).toEqual({ available: true, latest: null });
  await first.stop();

  const list = join(dataDir, 'dub_jobs', 'film', 'facts.json');
  await mkdir(join(dataDir, 'dub_jobs', 'film'), { recursive: true });
  await writeFile(list, '{"as":"it was"}');
  // The older number makes the next start count as an update.
  await writeFile(join(dataDir, 'kestrane.backup', 'version.json'), '{"version":"0.0.1"}');
  const updated = await startSpeech({ dataDir });
  const { latest } = await ask(updated);
  expect(await readFile(join(latest!.path, 'dub_jobs', 'film', 'facts.json'), 'utf8')).toBe('{"as":"it was"}');
  const { releases } = await updated.json<{ releases: { version: string; sections: object[] }[] }>(
    '/api/settings/changelog?limit_versions=1',
  );
  expect(releases).toEqual([
    expect.objectContaining({ version, sections: expect.arrayContaining([expect.anything()]) }),
  ]);
  await updated.stop();

  // The list changes after the copy, so a second copy would hold the new text or bear another
  // creation time.
  await writeFile(list, '{"as":"it is"}');
  expect((await ask(await startSpeech({ dataDir }))).latest).toEqual(latest);
  expect(await readFile(join(latest!.path, 'dub_jobs', 'film', 'facts.json'), 'utf8')).toBe('{"as":"it was"}');
});
