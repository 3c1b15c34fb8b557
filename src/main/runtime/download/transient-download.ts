/*
 * Tells passing download faults from lasting ones by the text of the error, and runs a step again
 * while its faults are passing. The retry loop asks the classifier after each failure and waits
 * between runs. Once its delays are used up, it throws a new error that explains the last fault to
 * the user.
 */
import { setTimeout as sleepFor } from 'node:timers/promises';
import type { RunError } from '#main/runtime/runner.ts';
import { lastingDownloadFault } from '#shared/utils/install-failure.ts';
import type { DownloadCallbacks } from './callbacks.ts';

/**
 * Two waits allow three runs: the second comes 5 s after the first failure, the third 20 s after
 * the second.
 */
const TRANSIENT_SYNC_DELAYS_MS = [5000, 20_000];

/** How uv and the network tell of a fault that may have passed in a moment. */
const TRANSIENT = new RegExp(
  [
    'HTTP status server error',
    String.raw`(?:status|HTTP).{0,40}?\b50[0234]\b`,
    String.raw`\b50[0234] (?:Gateway|Service|Bad)`,
    'Gateway Time-?out|Service Unavailable|Bad Gateway',
    String.raw`Request failed after \d+ retries`,
    String.raw`(?:download|request|connect\w*|operation|read) timed out`,
    String.raw`ETIMEDOUT|ECONNRESET|connection (?:reset|closed)`,
    'error sending request|dns error|Temporary failure',
  ].join('|'),
  'i',
);

export function isTransientDownloadFailure(error: unknown): boolean {
  const { stderr = '', message = '' } = error as Partial<RunError>;
  const text = `${stderr}\n${message}`;
  // A lasting fault wins where the text matches both. The pattern has no g flag, so test() keeps
  // no position between calls.
  return TRANSIENT.test(text) && !lastingDownloadFault(text);
}

/** The error in one short line, for a message. */
export const errorSummary = (error: unknown): string =>
  (error instanceof Error ? error.message : String(error)).split(/\r?\n/, 1)[0]!.slice(0, 200);

/** Runs the step again after a passing fault of a server or the network: uv fetches only what is missing then. */
export async function retryTransientDownload<Result>(
  step: () => Promise<Result>,
  signal: AbortSignal,
  log: DownloadCallbacks['log'],
  delays: readonly number[] = TRANSIENT_SYNC_DELAYS_MS,
  sleep: (ms: number, value: undefined, options: { signal: AbortSignal }) => Promise<unknown> = sleepFor,
): Promise<Result> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await step();
    } catch (error) {
      if (signal.aborted || !isTransientDownloadFailure(error)) throw error;
      // The list's length is the limit: with two delays, the third failure reads delays[2], gets
      // undefined and ends the loop.
      const delay = delays[attempt - 1];
      if (delay === undefined) throw lastingFault(error);
      log(
        `Download failed on a temporary server error; retrying in ${Math.round(delay / 1000)}s ` +
          `(attempt ${attempt + 1} of ${delays.length + 1}). Finished downloads are kept.`,
      );
      // An abort rejects the wait; that is dropped so that the next line throws the signal's own
      // reason.
      await sleep(delay, undefined, { signal }).catch(() => {});
      signal.throwIfAborted();
    }
  }
}

function lastingFault(cause: unknown): Error {
  const { code } = cause as Partial<RunError>;
  const error = new Error(
    `A download server returned a temporary error (${errorSummary(cause)}). ` +
      'This is a server or network problem, not your computer: press Retry, finished downloads are kept.',
    { cause },
  );
  // The new error would otherwise lose the code of its cause.
  return code === undefined ? error : Object.assign(error, { code });
}
