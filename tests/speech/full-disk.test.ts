import { readdirSync, statSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { JsonFile, listOf } from '#speech/state/json-file.ts';
import { expect, onTestFinished, test, vi } from 'vitest';

const disk = vi.hoisted(() => ({ folder: '', bytes: Infinity }));
const used = () => readdirSync(disk.folder).reduce((sum, name) => sum + statSync(join(disk.folder, name)).size, 0);

vi.mock('node:fs/promises', async (load) => {
  const real = await load<typeof import('node:fs/promises')>();
  const limited =
    (write: typeof real.writeFile): typeof real.writeFile =>
    async (path, content, options) => {
      if (used() + (content as string | Buffer).length > disk.bytes)
        throw Object.assign(new Error('No space left'), { code: 'ENOSPC' });
      await write(path, content, options);
    };
  return { ...real, writeFile: limited(real.writeFile), appendFile: limited(real.appendFile as typeof real.writeFile) };
});

test('on a full disk a list cannot grow, but everything can be removed from it', async () => {
  disk.folder = await mkdtemp(join(tmpdir(), 'ondrelle-full-disk-'));
  onTestFinished(() => rm(disk.folder, { recursive: true }));
  const open = () => new JsonFile(join(disk.folder, 'list.json'), [], listOf<{ id: string }>({ id: ['string'] }));
  const list = open();
  const add = () => list.change((before) => [...before, { id: 'a'.repeat(100) }]);
  for (let count = 0; count < 9; count++) await add();
  while (list.value.length > 0) {
    // Other programs take whatever becomes free.
    disk.bytes = used();
    await expect(add()).rejects.toMatchObject({ code: 'ENOSPC' });
    await list.change((before) => before.slice(1));
  }
  expect(open().value).toEqual([]);
});
