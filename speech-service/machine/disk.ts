import { statSync } from 'node:fs';
import { lstat, readdir, stat, statfs } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { StorageVolume } from '#shared/wire/storage.ts';

export interface Measured {
  bytes: number;
  /** False: something in it could not be read, so there may be more. */
  complete: boolean;
}

export const together = (parts: readonly Measured[]): Measured => ({
  bytes: parts.reduce((total, { bytes }) => total + bytes, 0),
  complete: parts.every(({ complete }) => complete),
});

/** What lies there takes, leaving out these paths. Links count for nothing: what they name is somewhere else. */
export async function measure(path: string, without: readonly string[] = []): Promise<Measured> {
  if (without.includes(path)) return together([]);
  try {
    const found = await lstat(path);
    if (!found.isDirectory()) return { bytes: found.isFile() ? found.size : 0, complete: true };
    const names = await readdir(path);
    return together(await Promise.all(names.map((name) => measure(join(path, name), without))));
  } catch (error) {
    // What has gone since its folder was read is no gap.
    return { bytes: 0, complete: (error as NodeJS.ErrnoException).code === 'ENOENT' };
  }
}

/** The disk that a folder is on. Space that only the system may use counts as neither free nor used. */
export async function volumeOf(folder: string): Promise<StorageVolume> {
  const { dev } = await stat(folder);
  let path = folder;
  while (dirname(path) !== path && (await stat(dirname(path))).dev === dev) path = dirname(path);
  const { blocks, bfree, bavail, bsize } = await statfs(folder);
  const used = (blocks - bfree) * bsize;
  const free = bavail * bsize;
  return {
    path,
    used_bytes: used,
    total_bytes: blocks * bsize,
    free_bytes: free,
    used_percent: Math.round((used / Math.max(1, used + free)) * 1000) / 10,
  };
}

export function isFolder(path: string): boolean {
  try {
    return statSync(path).isDirectory();
  } catch {
    return false;
  }
}
