import { setMaxListeners } from 'node:events';
import { setTimeout as sleep } from 'node:timers/promises';
import { ArrivingHash } from './arriving-hash.ts';
import { HttpStatusError, RangeUnsupportedError, type RangeTransport } from './byte-ranges.ts';
import { PartialFile } from './partial-file.ts';

export const PREFETCH_CHUNK_BYTES = 8 * 1024 * 1024;
const CHUNK_ATTEMPTS = 4;
const PROGRESS_INTERVAL_MS = 500;
/** What arrives comes in small pieces, and each write has its price. */
const WRITE_BYTES = 1024 * 1024;

export interface SegmentedDownload {
  /** The first is preferred, the last is the lock's own. */
  urls: readonly string[];
  sha256: string;
  size: number;
  connections: number;
  transport: RangeTransport;
  signal: AbortSignal;
  chunkBytes?: number | undefined;
  retryDelayMs?: number | undefined;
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
  const fetcher = new SegmentFetcher(file, { ...options, signal: ending }, progress);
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

interface Segment {
  number: number;
  start: number;
  end: number;
  received: number;
}

interface Progress {
  now: () => void;
  soon: () => void;
}

function reportedEvery(ms: number, report: () => void): Progress {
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

class SegmentFetcher {
  readonly #file: PartialFile;
  readonly #options: SegmentedDownload;
  readonly #progress: Progress;
  /** Of the address that all segments are fetched from now. */
  #address = 0;

  constructor(file: PartialFile, options: SegmentedDownload, progress: Progress) {
    this.#file = file;
    this.#options = options;
    this.#progress = progress;
  }

  /** `buffer` gathers what arrives before it is written; each connection has its own. */
  async fetch(segment: Segment, buffer: Buffer): Promise<void> {
    const { urls, signal, retryDelayMs = 1000 } = this.#options;
    for (let attempt = 1; ; attempt++) {
      signal.throwIfAborted();
      const address = this.#address;
      try {
        await this.#receive(segment, urls[address]!, buffer);
        this.#file.finish(segment.number);
        this.#progress.soon();
        return;
      } catch (error) {
        segment.received = 0;
        signal.throwIfAborted();
        const status = error instanceof HttpStatusError ? error.status : 0;
        const refused = error instanceof RangeUnsupportedError || (status >= 400 && status < 500);
        const others = address < urls.length - 1;
        if (attempt === CHUNK_ATTEMPTS || error instanceof DiskError) throw error;
        if (refused && !others && status !== 408 && status !== 429) throw error;
        if (refused && others) this.#address = Math.max(this.#address, address + 1);
        else await sleep(retryDelayMs * 2 ** (attempt - 1), undefined, { signal }).catch(() => signal.throwIfAborted());
      }
    }
  }

  async #receive(segment: Segment, url: string, buffer: Buffer): Promise<void> {
    const { transport, size, signal } = this.#options;
    const { start, end } = segment;
    const length = end - start + 1;
    let filled = 0;
    for await (const piece of await transport(url, { start, end, size }, signal)) {
      if (segment.received + piece.length > length) throw new Error('Server sent too many bytes');
      for (let taken = 0; taken < piece.length;) {
        const bytes = piece.copy(buffer, filled, taken);
        taken += bytes;
        filled += bytes;
        segment.received += bytes;
        if (filled < buffer.length && segment.received < length) continue;
        await this.#write(buffer.subarray(0, filled), start + segment.received - filled);
        filled = 0;
      }
      this.#progress.soon();
    }
    if (segment.received < length) throw new Error('Connection closed early');
  }

  async #write(bytes: Buffer, position: number): Promise<void> {
    try {
      await this.#file.write(bytes, position);
    } catch (error) {
      throw new DiskError((error as Error).message, { cause: error });
    }
  }
}

/** No other attempt helps. */
class DiskError extends Error {}
