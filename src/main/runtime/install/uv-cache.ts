import { readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { directorySize } from '#main/files/directory-size.ts';

/** uv keeps each download that it has not finished in an entry of its own, and moves the whole file into its place. */
const unfinishedDownloads = async (cache: string) =>
  (await readdir(cache).catch(() => [])).filter((name) => name.startsWith('.tmp')).map((name) => join(cache, name));

/** Grows for as long as data arrives, while uv itself says nothing. */
export async function inFlightDownloadBytes(cache: string): Promise<number> {
  const sizes = await Promise.all((await unfinishedDownloads(cache)).map((path) => directorySize(path)));
  return sizes.reduce((total, size) => total + size, 0);
}

/** Removes the downloads that uv has not finished: it never continues one. Only while no uv uses the cache. */
export async function pruneInterruptedUvDownloads(cache: string): Promise<number> {
  const unfinished = await unfinishedDownloads(cache);
  await Promise.all(unfinished.map((path) => rm(path, { recursive: true, force: true })));
  return unfinished.length;
}
