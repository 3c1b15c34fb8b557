import { renameSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { setTimeout as sleepFor } from 'node:timers/promises';

/** How patiently a file step waits for a virus scanner, an indexer or a sync client to let go of a file. */
export interface RetryBudget {
  attempts?: number;
  capMs?: number;
  /** Only Windows locks files this way; everywhere else the first error counts. */
  platform?: NodeJS.Platform;
}

export const FILE_RENAME = { attempts: 8, capMs: 400 } satisfies RetryBudget;
export const DIRECTORY_RENAME = { attempts: 15, capMs: 1000 } satisfies RetryBudget;
export const TRANSIENT_RENAME_CODES: readonly string[] = ['EPERM', 'EACCES', 'EBUSY'];
const BACKOFF_MS = 25;
/** The blocking form holds up the whole host, so all its waits together stay below this. */
const LONGEST_BLOCK_MS = 250;

/** The wait before the next attempt; an error that is not worth one is thrown again. */
function transientDelay(error: unknown, attempt: number, budget: RetryBudget = {}): number {
  const { attempts = FILE_RENAME.attempts, capMs = FILE_RENAME.capMs, platform = process.platform } = budget;
  const code = (error as NodeJS.ErrnoException | undefined)?.code;
  const limit = platform === 'win32' ? attempts : 1;
  if (attempt >= limit || code === undefined || !TRANSIENT_RENAME_CODES.includes(code)) throw error;
  return Math.min(capMs, BACKOFF_MS * 2 ** (attempt - 1));
}

export async function retryTransient<Result>(
  action: () => Promise<Result>,
  { sleep = sleepFor, ...budget }: RetryBudget & { sleep?: (ms: number) => Promise<unknown> } = {},
): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await action();
    } catch (error) {
      await sleep(transientDelay(error, attempt, budget));
    }
  }
}

const block = (ms: number) => void Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);

export function retryTransientSync<Result>(
  action: () => Result,
  { sleep = block, ...budget }: RetryBudget & { sleep?: (ms: number) => void } = {},
): Result {
  let left = LONGEST_BLOCK_MS;
  for (let attempt = 1; ; attempt++) {
    try {
      return action();
    } catch (error) {
      const delay = Math.min(transientDelay(error, attempt, budget), left);
      if (delay <= 0) throw error;
      left -= delay;
      sleep(delay);
    }
  }
}

/** Moves a finished file or folder into place. */
export const renameWithRetry = (from: string, to: string, options?: Parameters<typeof retryTransient>[1]) =>
  retryTransient(() => rename(from, to), options);

export const renameSyncWithRetry = (from: string, to: string, options?: Parameters<typeof retryTransientSync>[1]) =>
  retryTransientSync(() => renameSync(from, to), options);
