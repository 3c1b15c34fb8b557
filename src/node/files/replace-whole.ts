import { randomBytes } from 'node:crypto';
import { readdirSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { chmod, open, realpath, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { renameSyncWithRetry, renameWithRetry, type RetryBudget } from './rename-with-retry.ts';

const DRAFT = /\.[0-9a-f]{8}\.new$/;

/** The name of a file beside the wanted one, until it is whole. */
const draftOf = (path: string) => `${path}.${randomBytes(4).toString('hex')}.new`;
export const isDraft = (name: string): boolean => DRAFT.test(name);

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

/** What went wrong with the unfinished file is told of the one that people know. */
function naming(path: string, error: unknown, draft: string): unknown {
  if (error instanceof Error) error.message = error.message.replaceAll(draft, path);
  return error;
}

interface ReplaceOptions extends RetryBudget {
  /** Permission bits that the file ends up with. */
  mode?: number | undefined;
  /** Names the file beside the wanted one. */
  draft?: (path: string) => string;
}

/**
 * Lets `write` fill a file beside the wanted one, which then takes its place whole, or not at all: a full disk or a removed
 * drive leaves the old file as it was.
 */
export async function replaceWhole<T>(
  path: string,
  write: (draft: string) => Promise<T>,
  { mode, draft: nameDraft = draftOf, ...retry }: ReplaceOptions = {},
): Promise<T> {
  // A link keeps pointing at the file it names.
  const target = await realpath(path).catch(() => path);
  const draft = nameDraft(target);
  unfinished.add(draft);
  try {
    const result = await write(draft);
    await sync(draft);
    if (process.platform !== 'win32' && mode !== undefined) await chmod(draft, mode);
    await renameWithRetry(draft, target, retry);
    // Some network folders know no such thing.
    await flushFolder(dirname(target)).catch(() => {});
    return result;
  } catch (error) {
    await rm(draft, { force: true }).catch(() => {});
    throw naming(target, error, draft);
  } finally {
    unfinished.delete(draft);
  }
}

/** The same for a short text. Holds up the whole program: for what must be on the disk even if that ends right after. */
export function replaceNow(path: string, text: string | Uint8Array, mode: number): void {
  const target = realPathOr(path);
  const draft = draftOf(target);
  try {
    writeFileSync(draft, text, { mode, flush: true });
    renameSyncWithRetry(draft, target);
  } catch (error) {
    rmSync(draft, { force: true });
    throw naming(target, error, draft);
  }
}

function realPathOr(path: string): string {
  try {
    return realpathSync(path);
  } catch {
    return path;
  }
}

/** Else a power cut could leave the name without its content. */
export const sync = (path: string): Promise<void> => flush(path, 'r+');

/** Puts the names in a folder on the disk, which is not done with the files that they name. */
export async function flushFolder(folder: string): Promise<void> {
  if (process.platform !== 'win32') await flush(folder, 'r');
}

async function flush(path: string, flags: string) {
  const handle = await open(path, flags);
  await handle.sync().finally(() => handle.close());
}

/** What a sudden end left half written. */
export function removeDrafts(folder: string): void {
  for (const name of readdirSync(folder)) if (isDraft(name)) rmSync(join(folder, name), { force: true });
}
