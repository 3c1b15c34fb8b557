import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { removeLeftFolders } from '#main/agents/private-folders.ts';

test('what a killed host had lent to agents goes, but neither what they have made nor what another host lends', async () => {
  const root = await mkdtemp(join(tmpdir(), 'agents-left-'));
  onTestFinished(() => rm(root, { recursive: true }));
  // No system gives such a number to a process.
  const [dead, alive] = [2 ** 30, process.ppid];
  const files = [
    `ondrelle-dub-agent-${dead}-a/any.md`,
    `ondrelle-repair-api-${dead}-b/context.json`,
    `ondrelle-repair-api-${dead}-c/context.json`,
    `ondrelle-repair-api-${dead}-c/song.wav`,
    `ondrelle-repair-api-${alive}-d/context.json`,
    `ondrelle-other-${dead}-e/context.json`,
  ];
  for (const file of files) {
    await mkdir(join(root, file, '..'), { recursive: true });
    await writeFile(join(root, file), '');
  }
  await removeLeftFolders(root);
  const left = await readdir(root, { recursive: true });
  expect(left.filter((name) => name.includes('.')).toSorted()).toEqual(files.slice(3).toSorted());
  expect(left).toHaveLength(6);
});
