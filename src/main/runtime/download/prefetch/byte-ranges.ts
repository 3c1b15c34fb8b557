/*
 * Fetches parts of files over HTTPS and accepts an answer only if it covers exactly the range that
 * was asked for. `probeSize` learns a file's size, which `transport` takes with each range and
 * compares with the total in the answer. Both go through `openRange`, whose errors tell an address
 * without ranges from a bad HTTP status. `close` ends the shared connections and so comes last.
 */
import type { IncomingMessage } from 'node:http';
import { RequestAgents } from '#main/network/request-agents.ts';
import { secureGet } from '#main/network/secure-get.ts';

const IDLE_TIMEOUT_MS = 30_000;

/** This address can't give parts of the file. Another one may. */
export class RangeUnsupportedError extends Error {
  constructor(host: string, what = 'does not serve byte ranges') {
    super(`${host} ${what}`);
  }
}

export class HttpStatusError extends Error {
  readonly status: number;

  constructor(host: string, status: number) {
    super(`${host} answered HTTP ${status}`);
    this.status = status;
  }
}

export interface ByteRange {
  start: number;
  /** Among the bytes. */
  end: number;
  /** Of the whole file. An address that has one of another size has another file. */
  size: number;
}

export type RangeTransport = (url: string, range: ByteRange, signal: AbortSignal) => Promise<AsyncIterable<Buffer>>;

export interface HttpsRanges {
  transport: RangeTransport;
  probeSize: (url: string, signal: AbortSignal) => Promise<number>;
  close: () => void;
}

/** Fetches parts of files over connections that are kept for the next part. */
export function httpsRangeTransport(env: Readonly<Record<string, string>>): HttpsRanges {
  const agents = new RequestAgents(env);
  return {
    async transport(url, { start, end, size }, signal) {
      const { answer, total } = await openRange(url, start, end, { agents, signal });
      const { host } = new URL(url);
      if (total === size) return watched(answer, host);
      answer.destroy();
      throw new RangeUnsupportedError(host, 'has another file under this address');
    },
    async probeSize(url, signal) {
      // Asks for the first byte only: an answer of `bytes 0-0/5000` gives the size 5000.
      const { answer, total } = await openRange(url, 0, 0, { agents, signal });
      // Reading the single byte to its end frees the connection for the next part.
      answer.resume();
      return total;
    },
    close: () => agents.destroy(),
  };
}

async function openRange(
  url: string,
  start: number,
  end: number,
  way: { agents: RequestAgents; signal: AbortSignal },
): Promise<{ answer: IncomingMessage; total: number }> {
  const answer = await secureGet(url, {
    ...way,
    headers: { range: `bytes=${start}-${end}` },
    refusals: { insecure: 'Wheel downloads require HTTPS', redirects: 'Too many redirects' },
  });
  const { host } = new URL(url);
  const { statusCode = 0, headers } = answer;
  if (statusCode !== 200 && statusCode !== 206) {
    answer.resume();
    throw new HttpStatusError(host, statusCode);
  }
  const range = /^bytes (\d+)-(\d+)\/(\d+)$/.exec(headers['content-range']?.trim() ?? '');
  if (statusCode === 200 || !range || Number(range[1]) !== start || Number(range[2]) !== end) {
    // A status of 200 would bring the whole file, so the connection is cut here and not drained as
    // above.
    answer.destroy();
    throw new RangeUnsupportedError(host);
  }
  return { answer, total: Number(range[3]) };
}

/**
 * As a generator it starts its clock only when the caller begins to read. Leaving the loop early
 * also destroys the answer.
 */
async function* watched(answer: IncomingMessage, host: string): AsyncGenerator<Buffer> {
  const silence = setTimeout(
    () => answer.destroy(new Error(`No data from ${host} for ${IDLE_TIMEOUT_MS / 1000} s`)),
    IDLE_TIMEOUT_MS,
  );
  try {
    for await (const piece of answer as AsyncIterable<Buffer>) {
      yield piece;
      // Runs when the caller comes back for more, so each wait for data gets the full time.
      silence.refresh();
    }
  } finally {
    clearTimeout(silence);
  }
}
