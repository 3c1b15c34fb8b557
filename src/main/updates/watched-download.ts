/*
 * Loads the release file that fits this installation while watching for silence and reporting the
 * pace. Arriving bytes put off the stall timer and feed the rate; a separate interval passes the
 * figures on. Once loaded, the file has to prove to be the announced version, or it is deleted and
 * refused.
 */
import { rm } from 'node:fs/promises';
import { isDeepStrictEqual } from 'node:util';
import { TransferRate } from '#main/network/transfer-rate.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { downloadUpdate } from './download-update.ts';
import type { FoundRelease } from './find-update.ts';
import type { LoadedFile } from './loaded-file.ts';
import { updatePayload } from './manifest.ts';
import type { PlatformUpdater } from './platform-updater.ts';

/** Nobody reads figures faster. */
const PROGRESS_EVERY_MS = 250;

type Progress = Pick<UpdateState, 'progress' | 'transferredBytes' | 'totalBytes'> & {
  bytesPerSecond: number | undefined;
  etaSeconds: number | undefined;
};

interface Watch {
  /** Longer silence ends the download. */
  stallMs: number;
  onProgress: (progress: Progress) => void;
}

/** Loads the file of a release for this installation. */
export async function watchedDownload(
  { provider, update }: FoundRelease,
  platform: PlatformUpdater,
  { stallMs, onProgress }: Watch,
): Promise<LoadedFile> {
  const { payloadExtension, pendingFolder: folder } = platform;
  const file = updatePayload(update, payloadExtension);
  if (!file) throw new Error(`The update release does not publish a file for ${payloadExtension}`);
  const stalled = new AbortController();
  const timer = setTimeout(() => {
    const error = new Error(`The update download stopped receiving data for ${stallMs / 1000} seconds`);
    // By this name isTransientUpdateError knows that another try may work.
    error.name = 'TimeoutError';
    stalled.abort(error);
  }, stallMs);

  const rate = new TransferRate();
  let received: { transferredBytes: number; totalBytes: number } | undefined;
  const onBytes = (transferredBytes: number, totalBytes: number) => {
    // Starts the wait anew, so stallMs limits the silence and not the whole download.
    timer.refresh();
    rate.observe(transferredBytes, totalBytes, Date.now());
    received = { transferredBytes, totalBytes };
  };
  let told: Progress | undefined;
  // Also while nothing comes: the pace of before is soon no longer true.
  const teller = setInterval(() => {
    // Before the first bytes there is no total to divide by. Later, 50 of 200 bytes give 25.
    if (!received) return;
    const { bytesPerSecond, etaSeconds } = rate.current(Date.now());
    const progress = (received.transferredBytes / received.totalBytes) * 100;
    const next = { ...received, progress, bytesPerSecond, etaSeconds };
    if (!isDeepStrictEqual(next, told)) onProgress((told = next));
  }, PROGRESS_EVERY_MS);
  try {
    const loaded = await downloadUpdate({ provider, file, folder, signal: stalled.signal, onBytes });
    const version = await platform.versionOf(loaded.path);
    if (version === update.version) return loaded;
    await rm(loaded.path);
    // The word "verification" makes classifyDownloadError answer 'verify'; reworded without it,
    // this would count as a failed download.
    throw new Error(`${file.url} failed verification: it is ${version ? `version ${version}` : 'no application'}`);
  } finally {
    // Needed after failure as well: the interval would otherwise go on for a download that has
    // ended.
    clearTimeout(timer);
    clearInterval(teller);
  }
}
