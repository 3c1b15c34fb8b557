/*
 * Fetches byte ranges of one file, with retries, and writes them to their places in a shared
 * `PartialFile`. Several connections can call `fetch` on the same object, each with its own
 * segment and buffer. Pieces from the transport fill the buffer, which is written when it is full
 * or the segment ends. The calls share the address in use, which only moves forward through
 * `urls`.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import { HttpStatusError, RangeUnsupportedError, type RangeTransport } from './byte-ranges.ts';
import type { PartialFile } from './partial-file.ts';

const CHUNK_ATTEMPTS = 4;

export interface SegmentSource {
  /** The first is preferred, the last is the lock's own. */
  urls: readonly string[];
  size: number;
  transport: RangeTransport;
  signal: AbortSignal;
  retryDelayMs?: number | undefined;
}

export interface Segment {
  number: number;
  start: number;
  /** Among its bytes. */
  end: number;
  received: number;
}

/** Gets segments of one file from whichever of its addresses can give them. */
export class SegmentFetcher {
  readonly #file: PartialFile;
  readonly #options: SegmentSource;
  readonly #arrived: () => void;
  /** Of the address that all segments are fetched from now. */
  #address = 0;

  constructor(file: PartialFile, options: SegmentSource, arrived: () => void) {
    this.#file = file;
    this.#options = options;
    this.#arrived = arrived;
  }

  /** `buffer` gathers what arrives before it is written; each connection has its own. */
  async fetch(segment: Segment, buffer: Buffer): Promise<void> {
    const { urls, signal, retryDelayMs = 1000 } = this.#options;
    for (let attempt = 1; ; attempt++) {
      signal.throwIfAborted();
      const address = this.#address;
      try {
        await this.#receive(segment, urls[address]!, buffer);
        // This must follow the last write: a later run relies on the mark and doesn't fetch the
        // segment again.
        this.#file.finish(segment.number);
        this.#arrived();
        return;
      } catch (error) {
        segment.received = 0;
        signal.throwIfAborted();
        const status = error instanceof HttpStatusError ? error.status : 0;
        const refused = error instanceof RangeUnsupportedError || (status >= 400 && status < 500);
        const others = address < urls.length - 1;
        if (attempt === CHUNK_ATTEMPTS || error instanceof DiskError) throw error;
        // A 404 from the last address is final, but 408 and 429 may pass and are tried again after
        // a wait.
        if (refused && !others && status !== 408 && status !== 429) throw error;
        // Two connections refused by address 0 both move on to 1, so none is skipped. Other
        // failures wait 1, 2, then 4 s by default.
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
      // Checked before the copy, as surplus bytes would be written over the next segment.
      if (segment.received + piece.length > length) throw new Error('Server sent too many bytes');
      for (let taken = 0; taken < piece.length;) {
        const bytes = piece.copy(buffer, filled, taken);
        taken += bytes;
        filled += bytes;
        segment.received += bytes;
        if (filled < buffer.length && segment.received < length) continue;
        // `received` already counts the buffered bytes: with 3 MiB received and 1 MiB of it in the
        // buffer, the write starts 2 MiB into the segment.
        await this.#write(buffer.subarray(0, filled), start + segment.received - filled);
        filled = 0;
      }
      this.#arrived();
    }
    if (segment.received < length) throw new Error('Connection closed early');
  }

  async #write(bytes: Buffer, position: number): Promise<void> {
    try {
      await this.#file.write(bytes, position);
    } catch (error) {
      // The type tells `fetch` to give up at once instead of trying again.
      throw new DiskError((error as Error).message, { cause: error });
    }
  }
}

/** No other attempt helps. */
class DiskError extends Error {}
