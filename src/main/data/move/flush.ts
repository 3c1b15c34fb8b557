import { open } from 'node:fs/promises';
import { join } from 'node:path';
import { run } from '#node/programs/run.ts';
import type { ManifestEntry } from './manifest.ts';

/** Waits until a copied tree would outlast a power cut. */
export async function flushTree(root: string, entries: readonly ManifestEntry[], quit: AbortSignal): Promise<void> {
  // All at once takes a fraction of the time that file by file does.
  if (process.platform === 'linux') {
    const { code } = await run('sync', ['-f', root], { signal: quit });
    quit.throwIfAborted();
    if (code === 0) return;
  }
  for (const { path, kind } of entries) {
    quit.throwIfAborted();
    if (kind === 'file') await flush(join(root, path), 'r+');
    if (kind === 'directory') await flushFolder(join(root, path));
  }
}

async function flush(path: string, flags: string) {
  const handle = await open(path, flags);
  try {
    await handle.sync();
  } finally {
    await handle.close();
  }
}

/** Puts the names in a folder on the disk, which is not done with the files that they name. */
export async function flushFolder(folder: string): Promise<void> {
  if (process.platform !== 'win32') await flush(folder, 'r');
}
