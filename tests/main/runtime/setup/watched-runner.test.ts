/*
 * Runs a real shell command that announces a download and then sleeps, and checks that the runner
 * ends it once the tracker has seen no data for about two minutes. The log passes each line to the
 * tracker, and faked time spares the wait.
 */
import { tmpdir } from 'node:os';
import { afterEach, expect, test, vi } from 'vitest';
import { BackendLog } from '#main/backend/backend-log.ts';
import { SetupProgressTracker } from '#main/runtime/setup/setup-progress.ts';
import { watchedRunner } from '#main/runtime/setup/watched-runner.ts';

afterEach(() => void vi.useRealTimers());

test('a program whose download has fallen silent is ended, so that it can begin anew', async () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Only the interval and the date are faked; setTimeout stays real.
  vi.useFakeTimers({ toFake: ['setInterval', 'Date'] });
  const log = new BackendLog();
  const progress = new SetupProgressTracker();
  progress.setDownloadHosts(new Map([['torch', 'wheels.test']]));
  log.onLine((line) => progress.ingest(line));
  const env = { PATH: process.env['PATH']! };
  const run = watchedRunner({ env: async () => env, log, progress, signal: new AbortController().signal });

  const ended = run('sh', ['-c', 'echo "Downloading torch (2.3GiB)" >&2; sleep 100'], tmpdir());
  // The expectation is attached before time moves, so the rejection never goes unhandled.
  const failure = expect(ended).rejects.toMatchObject({
    code: 'DOWNLOAD_STALLED',
    message: expect.stringMatching(/^Download timed out: no data for 12\d s from wheels\.test$/) as string,
    stderr: 'Downloading torch (2.3GiB)\n',
  });
  // The announcement must reach the tracker first, since without an awaited download the silence
  // would be no stall.
  await expect.poll(() => log.all).toHaveLength(1);
  vi.advanceTimersByTime(125_000);
  await failure;
});
