import { rmSync } from 'node:fs';
import { open, realpath, rm, stat, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { renameWithRetry, type RetryBudget } from './rename-with-retry.ts';
import { noteUnfinishedFile, partialName } from './unfinished-files.ts';

export interface ReplaceOptions extends RetryBudget {
  /** Permission bits of the new file; without it a replaced file keeps its own. */
  mode?: number;
}

/** Text, bytes, or a stream of bytes for what may not fit into memory. */
export type FileContent = string | Uint8Array | AsyncIterable<Uint8Array>;

/** A process that ends in the middle of a write takes the unfinished file with it: it can hold gigabytes. */
const unfinished = new Set<string>();
process.on('exit', () => {
  for (const path of unfinished) {
    try {
      rmSync(path, { force: true });
    } catch {
      // There is nobody left to tell.
    }
  }
});

/**
 * Writes a file whole or not at all: the content goes into a hidden sibling first, so a full disk or a removed
 * drive leaves the old file as it was.
 */
export async function replaceFile(path: string, data: FileContent, options: ReplaceOptions = {}): Promise<void> {
  const { mode, ...retry } = options;
  // A link keeps pointing at the file it names.
  const target = await realpath(path).catch(() => path);
  const old = await stat(target).catch(() => undefined);
  const keptMode = mode ?? (old?.isFile() ? old.mode & 0o7777 : undefined);
  const sibling = join(dirname(target), partialName(basename(target)));
  // Texts are the host's own small files, written within an instant.
  const forgetNote = typeof data === 'string' ? undefined : await noteUnfinishedFile(sibling);
  unfinished.add(sibling);
  try {
    const file = await open(sibling, 'wx', mode ?? 0o666);
    try {
      // What is private stays private while it is written.
      if (process.platform !== 'win32' && mode !== undefined) await file.chmod(mode);
      await writeFile(file, data);
      if (process.platform !== 'win32' && mode === undefined && keptMode !== undefined) await file.chmod(keptMode);
      await file.sync();
    } finally {
      await file.close();
    }
    await renameWithRetry(sibling, target, retry);
  } catch (error) {
    await rm(sibling, { force: true }).catch(() => {});
    throw error;
  } finally {
    unfinished.delete(sibling);
    await forgetNote?.();
  }
}
