import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';

/** Removes the downloads that uv has not finished: it never continues one. Only while no uv uses the cache. */
export async function pruneInterruptedUvDownloads(cache: string): Promise<number> {
  const names = await readdir(cache).catch(() => []);
  const unfinished = names.filter((name) => name.startsWith('.tmp'));
  await Promise.all(unfinished.map((name) => rm(join(cache, name), { recursive: true, force: true })));
  return unfinished.length;
}
