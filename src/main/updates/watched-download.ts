import { TransferRate } from '#main/runtime/setup/transfer-rate.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { downloadUpdate } from './download-update.ts';
import type { FoundRelease } from './find-update.ts';
import { updatePayload } from './manifest.ts';
import type { PlatformUpdater } from './platform-updater.ts';

/** Nobody reads figures faster. */
const PROGRESS_EVERY_MS = 250;

type Progress = Pick<UpdateState, 'progress' | 'transferredBytes' | 'totalBytes'> & {
  bytesPerSecond: number | undefined;
  etaSeconds: number;
};

interface Watch {
  /** Longer silence ends the download. */
  stallMs: number;
  onProgress: (progress: Progress) => void;
}

/** Loads the file of a release for this installation, and gives its path. */
export async function watchedDownload(
  { provider, update }: FoundRelease,
  { payloadExtension, pendingFolder }: PlatformUpdater,
  { stallMs, onProgress }: Watch,
): Promise<string> {
  const file = updatePayload(update, payloadExtension);
  if (!file) throw new Error(`The update release does not publish a file for ${payloadExtension}`);
  const stalled = new AbortController();
  const timer = setTimeout(() => {
    const error = new Error(`The update download stopped receiving data for ${stallMs / 1000} seconds`);
    error.name = 'TimeoutError';
    stalled.abort(error);
  }, stallMs);

  const rate = new TransferRate();
  let told = 0;
  const onBytes = (transferredBytes: number, totalBytes: number) => {
    timer.refresh();
    const now = Date.now();
    rate.observe(transferredBytes, totalBytes, now);
    if (now - told < PROGRESS_EVERY_MS) return;
    told = now;
    const { bytesPerSecond, etaSeconds = 0 } = rate.current(now);
    const progress = (transferredBytes / totalBytes) * 100;
    onProgress({ progress, transferredBytes, totalBytes, bytesPerSecond, etaSeconds });
  };
  try {
    return await downloadUpdate({ provider, file, folder: pendingFolder, signal: stalled.signal, onBytes });
  } finally {
    clearTimeout(timer);
  }
}
