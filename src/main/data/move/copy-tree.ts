import { chmod, mkdir, symlink, utimes } from 'node:fs/promises';
import { join } from 'node:path';
import { copyBuffers, copyProved } from './copy-file.ts';
import { flushTree } from './flush.ts';
import { totalSize, type ManifestEntry } from './manifest.ts';

/** As many as the runtime has threads for files. */
const AT_ONCE = 4;

export interface CopyWatch {
  /** Ends the copying within a moment, however large the file. */
  quit: AbortSignal;
  /** The part that is done, from 0 to 1. */
  progress: (share: number) => void;
}

/**
 * Copies a listed tree into an empty folder. The original is going to be removed: each copy is compared with it, and all
 * of them are on the disk when this ends.
 */
export async function copyTree(
  source: string,
  target: string,
  entries: readonly ManifestEntry[],
  { quit, progress }: CopyWatch,
): Promise<void> {
  const inside = entries.filter(({ path }) => path !== '');
  const folders = entries.filter(({ kind }) => kind === 'directory');
  for (const { path } of folders) if (path) await mkdir(join(target, path), { mode: 0o700 });

  const all = totalSize(entries);
  let done = 0;
  const files = inside.filter(({ kind }) => kind === 'file').values();
  const failed = new AbortController();
  const ended = AbortSignal.any([quit, failed.signal]);
  const copyFiles = async () => {
    const buffers = copyBuffers();
    for (const entry of files) {
      ended.throwIfAborted();
      await copyProved(join(source, entry.path), join(target, entry.path), entry, buffers, (bytes) => {
        ended.throwIfAborted();
        const before = Math.floor((100 * done) / all);
        done += bytes / 2;
        if (Math.floor((100 * done) / all) > before) progress(done / all);
      });
    }
  };
  await Promise.allSettled(Array.from({ length: AT_ONCE }, () => copyFiles().catch((error) => failed.abort(error))));
  ended.throwIfAborted();

  for (const { path, kind, link } of inside) if (kind === 'link') await symlink(link, join(target, path));
  for (const { path, mode, modified } of folders.toReversed()) {
    const folder = join(target, path);
    await chmod(folder, mode);
    await utimes(folder, modified, modified);
  }
  await flushTree(target, entries, quit);
}
