import { stat, writeFile } from 'node:fs/promises';
import type { RetryBudget } from './rename-with-retry.ts';
import { replaceWhole } from './replace-whole.ts';
import { noteUnfinishedFile, partialOf } from './unfinished-files.ts';

interface ReplaceOptions extends RetryBudget {
  /** Permission bits of the new file; without it a replaced file keeps its own. */
  mode?: number;
}

/** Text, bytes, or a stream of bytes for what may not fit into memory. */
type FileContent = string | Uint8Array | AsyncIterable<Uint8Array>;

/** Writes a file whole or not at all, also among a person's own, where an unfinished one stays out of sight. */
export async function replaceFile(
  path: string,
  data: FileContent,
  { mode, ...retry }: ReplaceOptions = {},
): Promise<void> {
  const old = await stat(path).catch(() => undefined);
  const keptMode = mode ?? (old?.isFile() ? old.mode & 0o7777 : undefined);
  let forgetNote: (() => Promise<void>) | undefined;
  const write = async (draft: string) => {
    // Texts are small, and written within an instant.
    if (typeof data !== 'string') forgetNote = await noteUnfinishedFile(draft);
    // What is private stays private while it is written.
    await writeFile(draft, data, { flag: 'wx', mode: mode ?? 0o666 });
  };
  try {
    await replaceWhole(path, write, { mode: keptMode, draft: partialOf, ...retry });
  } finally {
    await forgetNote?.();
  }
}
