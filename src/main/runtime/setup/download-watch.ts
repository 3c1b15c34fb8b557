/*
 * Samples the size of the unfinished downloads in uv's cache on a timer, feeds it to the progress
 * tracker and logs what the reporter makes of the new snapshot. The caller must call the returned
 * function to end the timer.
 */
import type { BackendLog } from '#main/backend/backend-log.ts';
import { inFlightDownloadBytes } from '#main/runtime/install/uv-cache.ts';
import { SetupDownloadReporter } from './download-report.ts';
import type { SetupProgressTracker } from './setup-progress.ts';

const SAMPLE_MS = 3000;

/** uv prints nothing while it fetches a large package: the growth of its cache shows that it lives. */
export function watchSetupDownloads(watched: {
  signal: AbortSignal;
  /** Undefined while nothing is downloaded. */
  cache: () => string | undefined;
  progress: SetupProgressTracker;
  log: BackendLog;
  changed: () => void;
}): () => void {
  const { signal, progress, log, changed } = watched;
  const reporter = new SetupDownloadReporter();
  let sampling = false;
  const timer = setInterval(() => void sample(), SAMPLE_MS).unref();

  async function sample() {
    const cache = watched.cache();
    // A scan of the cache may outlast the interval; the flag drops ticks that would overlap it.
    if (sampling || signal.aborted || !cache) return;
    sampling = true;
    const bytes = await inFlightDownloadBytes(cache);
    sampling = false;
    // Asked again because the download phase or the whole installation may have ended during the
    // scan.
    if (signal.aborted || !watched.cache()) return;
    progress.observeInFlight(bytes);
    const now = progress.snapshot();
    for (const line of reporter.lines(now)) log.note(line);
    if (now.downloadsComplete === false) changed();
  }
  return () => clearInterval(timer);
}
