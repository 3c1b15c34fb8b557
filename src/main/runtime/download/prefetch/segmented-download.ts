import { setMaxListeners } from 'node:events';
import { ArrivingHash } from './arriving-hash.ts';
import { PartialFile } from './partial-file.ts';
import { SegmentFetcher, type SegmentSource } from './segment-fetcher.ts';

const PREFETCH_CHUNK_BYTES = 8 * 1024 * 1024;
const PROGRESS_INTERVAL_MS = 500;
/** What arrives comes in small pieces, and each write has its price. */
const WRITE_BYTES = 1024 * 1024;

export interface SegmentedDownload extends SegmentSource {
  sha256: string;
  connections: number;
  chunkBytes?: number | undefined;
  onProgress?: (received: number) => void;
}

/** The file came whole, but isn't the one that the lock names. */
export class WrongFileError extends Error {
  constructor() {
    super('The downloaded file does not match the hash pinned in uv.lock');
  }
}

/**
 * Fetches a file over several connections at once. Segments that have arrived are kept whatever happens, and the next
 * call goes on from there.
 */
export async function downloadSegmented(dest: string, options: SegmentedDownload): Promise<void> {
  const { urls, sha256, size, connections, signal, chunkBytes = PREFETCH_CHUNK_BYTES } = options;
  const file = await PartialFile.open(dest, { url: urls.at(-1)!, sha256, size, chunkBytes });
  const segments = Array.from({ length: Math.max(1, Math.ceil(size / chunkBytes)) }, (_, number) => ({
    number,
    start: number * chunkBytes,
    end: Math.min((number + 1) * chunkBytes, size) - 1,
    received: 0,
  }));
  const queue = segments.filter((segment) => !file.has(segment.number));
  for (const segment of segments) if (file.has(segment.number)) segment.received = segment.end - segment.start + 1;

  const progress = reportedEvery(PROGRESS_INTERVAL_MS, () =>
    options.onProgress?.(segments.reduce((sum, { received }) => sum + received, 0)),
  );
  const failure = new AbortController();
  const ending = AbortSignal.any([signal, failure.signal]);
  // Every connection listens to it, which otherwise looks like a mistake to Node.
  setMaxListeners(0, ending);
  const fetcher = new SegmentFetcher(file, { ...options, signal: ending }, progress.soon);
  const hash = new ArrivingHash(file, signal);
  const work = async () => {
    const buffer = Buffer.allocUnsafeSlow(WRITE_BYTES);
    for (let segment = queue.shift(); segment; segment = queue.shift()) {
      await fetcher.fetch(segment, buffer);
      hash.follow();
    }
  };
  let found: string;
  try {
    progress.now();
    const workers = Array.from({ length: Math.min(connections, queue.length) }, () =>
      work().catch((error: unknown) => failure.abort(error)),
    );
    await Promise.all(workers);
    signal.throwIfAborted();
    failure.signal.throwIfAborted();
    progress.now();
    found = await hash.digest();
  } finally {
    await file.close();
  }
  if (found !== sha256) {
    await file.discard();
    throw new WrongFileError();
  }
  await file.complete();
}

/** `soon` is for whatever happens often. */
function reportedEvery(ms: number, report: () => void): { now: () => void; soon: () => void } {
  let last = 0;
  const now = () => {
    last = performance.now();
    report();
  };
  return {
    now,
    soon: () => {
      if (performance.now() - last >= ms) now();
    },
  };
}
