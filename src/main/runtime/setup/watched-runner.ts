/*
 * Runs the programs of an installation under two ways of ending them: the signal of the attempt
 * and a stall signal of its own. Output lines go to the log, the progress tracker is asked at
 * intervals whether data still comes, and a download that has been silent too long is aborted.
 * Quiet programs take a shorter path without log lines or watch.
 */
import { readLines, type BackendLog } from '#main/backend/backend-log.ts';
import { runProgram } from '#main/runtime/run-program.ts';
import type { Runner } from '#main/runtime/runner.ts';
import { downloadStallExceeded, type SetupProgressTracker } from './setup-progress.ts';

/**
 * With the default limit of 120 s, a stalled download is ended at the first check after that, so
 * about 125 s at the latest.
 */
const STALL_CHECK_MS = 5000;

export interface WatchedHost {
  /** What every program that works for the backend finds in its environment. */
  env: (cwd: string) => Promise<Record<string, string>>;
  log: BackendLog;
  progress: Pick<SetupProgressTracker, 'snapshot' | 'restartStallClock'>;
  signal: AbortSignal;
}

/** Runs the programs of one installation, and ends one whose download gives nothing any more. */
export const watchedRunner =
  ({ env, log, progress, signal }: WatchedHost): Runner =>
  async (command, args, cwd, overlay = {}, { timeoutMs, timedOut, quiet = false } = {}) => {
    // The overlay comes last and wins over the common environment.
    const environment = { ...(await env(cwd)), ...overlay };
    if (quiet) {
      return await runProgram(command, args, cwd, environment, { signal, timeoutMs, timedOut, captureStderr: true });
    }

    const stall = new AbortController();
    const watch = setInterval(() => {
      const now = progress.snapshot();
      // The timer goes on until the program has really ended; without the first test, the message
      // would be noted again at each check.
      if (stall.signal.aborted || !downloadStallExceeded(now)) return;
      const message = `Download timed out: no data for ${now.stalledSeconds} s from ${now.downloadHost ?? 'the download server'}`;
      log.note(message, 'err');
      // The code travels with the abort reason, which sets a stall apart from an attempt that was
      // given up.
      stall.abort(Object.assign(new Error(message), { code: 'DOWNLOAD_STALLED' }));
    }, STALL_CHECK_MS);
    // Short questions are not watched: what was announced before them says nothing about them.
    if (timeoutMs === undefined) progress.restartStallClock();
    else clearInterval(watch);
    try {
      return await runProgram(command, args, cwd, environment, {
        signal: AbortSignal.any([signal, stall.signal]),
        timeoutMs,
        timedOut,
        captureStderr: true,
        onSpawn(child) {
          for (const [readable, stream] of [
            [child.stdout, 'out'],
            [child.stderr, 'err'],
          ] as const) {
            if (readable)
              readLines(
                readable,
                (line) => log.addOutput(line, stream),
                () => {},
              );
          }
        },
      });
    } finally {
      // Runs on success and failure alike; a timer left behind would go on judging the next
      // program's downloads.
      clearInterval(watch);
    }
  };
