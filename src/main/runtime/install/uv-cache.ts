import { lstat, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';

/** uv keeps each download that it has not finished in an entry of its own, and moves the whole file into its place. */
const unfinishedDownloads = async (cache: string) =>
  (await readdir(cache).catch(() => [])).filter((name) => name.startsWith('.tmp')).map((name) => join(cache, name));

/** The regular files at and below a path. What can't be read counts nothing. */
export async function treeBytes(path: string): Promise<number> {
  const facts = await lstat(path).catch(() => undefined);
  if (facts?.isFile()) return facts.size;
  if (!facts?.isDirectory()) return 0;
  return await sum((await readdir(path).catch(() => [])).map((name) => join(path, name)));
}

const sum = async (paths: string[]) => (await Promise.all(paths.map(treeBytes))).reduce((all, one) => all + one, 0);

/** Grows for as long as data arrives, while uv itself says nothing. */
export const inFlightDownloadBytes = async (cache: string): Promise<number> => sum(await unfinishedDownloads(cache));

/** Removes the downloads that uv has not finished: it never continues one. Only while no uv uses the cache. */
export async function pruneInterruptedUvDownloads(cache: string): Promise<number> {
  const unfinished = await unfinishedDownloads(cache);
  await Promise.all(unfinished.map((path) => rm(path, { recursive: true, force: true })));
  return unfinished.length;
}
