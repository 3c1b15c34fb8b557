import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { acquireInstance } from '#shell/desktop/instance-lock.ts';

vi.mock('node:fs/promises', async (original) => {
  const files = await original<typeof import('node:fs/promises')>();
  const readOnly = Object.assign(new Error('read-only file system'), { code: 'EROFS' });
  const mkdir = (path: string, options?: object) =>
    path.endsWith('.guard') ? Promise.reject(readOnly) : files.mkdir(path, options);
  return { ...files, mkdir };
});

test('a start that can’t clear away what a crash has left says so', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'instance-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  await writeFile(join(folder, 'instance.sock'), '');
  const launch = { argv: [], session: {} };
  await expect(acquireInstance(folder, launch, () => {})).rejects.toMatchObject({ code: 'EROFS' });
});
