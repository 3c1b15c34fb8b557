import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { type Manifest, manifestIn, PART } from './manifest.ts';

export const sizeOnDisk = async (path: string) => (await stat(path).catch(() => undefined))?.size;

export async function digestOf(path: string, signal: AbortSignal) {
  const hash = createHash('sha256');
  await pipeline(createReadStream(path), hash, { signal });
  return hash.digest('hex');
}

/**
 * Leaves of an earlier download what the new one can build on: files that are what the list says, and what had begun to
 * arrive of the same files.
 */
export async function keepUsable(folder: string, { files }: Manifest, signal: AbortSignal) {
  const before = manifestIn(folder)?.files ?? [];
  const same = (one: Manifest['files'][number]) => (other: Manifest['files'][number]) =>
    one.path === other.path && one.sha256 === other.sha256;
  const remove = (path: string) => rm(join(folder, path), { recursive: true, force: true });
  for (const { path } of before)
    if (!files.some((file) => file.path === path)) for (const name of [path, path + PART]) await remove(name);
  for (const file of files) {
    const { path, size, sha256 } = file;
    if (!before.some(same(file))) await remove(path + PART);
    const found = await sizeOnDisk(join(folder, path));
    if (found === undefined) continue;
    // A repair is asked for where something is wrong, and the right size alone proves nothing.
    if (found !== size || (await digestOf(join(folder, path), signal)) !== sha256) await remove(path);
  }
}
