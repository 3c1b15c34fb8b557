import { join } from 'node:path';
import { flushFolder, sync } from '#node/files/replace-whole.ts';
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
    if (kind === 'file') await sync(join(root, path));
    if (kind === 'directory') await flushFolder(join(root, path));
  }
}
