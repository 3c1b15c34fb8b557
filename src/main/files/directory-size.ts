import { lstat, readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { canonical, within } from './paths.ts';

/** What lies there takes on the disk. Links in it count for nothing, and neither does what can't be read. */
export async function directorySize(path: string, exclude: string | null = null): Promise<number> {
  const real = await canonical(path);
  return real ? await sizeOf(real, exclude) : 0;
}

async function sizeOf(path: string, exclude: string | null): Promise<number> {
  if (exclude && within(path, exclude)) return 0;
  const found = await lstat(path).catch(() => undefined);
  if (!found?.isDirectory()) return found?.isFile() ? found.size : 0;
  const names = await readdir(path).catch(() => []);
  const sizes = await Promise.all(names.map((name) => sizeOf(join(path, name), exclude)));
  return sizes.reduce((total, size) => total + size, 0);
}
