import { fileSha256 } from '#node/files/file-sha256.ts';
import { rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { type Manifest, manifestIn, PART } from './manifest.ts';

export const sizeOnDisk = async (path: string) => (await stat(path).catch(() => undefined))?.size;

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
    if (found !== size || (await fileSha256(join(folder, path), signal)) !== sha256) await remove(path);
  }
}
