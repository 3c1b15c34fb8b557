import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import { openLoopbackServer, sameText } from '#main/network/loopback-server.ts';
import { readCompletionRequest, type CompletionRequest } from './completion-request.ts';

export interface CompletionServer {
  url: string;
  token: string;
  close(): Promise<void>;
}

type Complete = (request: CompletionRequest, signal: AbortSignal) => Promise<string>;

const ARRIVES_WITHIN_MS = 30_000;
const MAX_BODY = 500_000;
const MAX_REQUESTS = 8;
/** With less time left no program comes to an answer. */
const LEAST_MS = 1000;
const FAILED = 'Agent completion failed. Check CLI installation and login.';
const STATUSES: Readonly<Record<string, number>> = {
  AgentAuthenticationError: 401,
  AgentRateLimitError: 429,
  AgentModelError: 404,
};

/** Lets the speech backend ask the user's agent programs for a text. It never starts one itself. */
export async function startCompletionServer(complete: Complete): Promise<CompletionServer> {
  const token = randomBytes(32).toString('hex');
  const queue = new CompletionQueue(complete);
  const server = await openLoopbackServer((request, response) => {
    const gone = new AbortController();
    response.on('close', () => gone.abort());
    answer(request, token, queue, gone.signal).then(
      ([status, body]) => {
        // The rest of a body that nobody wants.
        request.resume();
        response.writeHead(status, { 'content-type': 'application/json' }).end(JSON.stringify(body));
      },
      () => response.destroy(),
    );
  }, ARRIVES_WITHIN_MS);
  return {
    url: server.url,
    token,
    close() {
      queue.close();
      return server.close();
    },
  };
}

type Answer = [status: number, body: { text: string } | { error: string }];

async function answer(
  request: IncomingMessage,
  token: string,
  queue: CompletionQueue,
  gone: AbortSignal,
): Promise<Answer> {
  const { authorization = '', origin } = request.headers;
  if (origin !== undefined || !sameText(authorization, `Bearer ${token}`)) return [403, { error: 'Forbidden' }];
  if (request.method !== 'POST' || request.url !== '/complete') return [404, { error: 'Not found' }];
  const body = await readBody(request);
  if (body === undefined) return [413, { error: 'Request too large' }];
  const wanted = readCompletionRequest(body);
  if (!wanted) return [400, { error: 'Invalid request' }];
  if (queue.full) return [429, { error: 'Agent is busy' }];
  try {
    return [200, { text: await queue.add(wanted, gone) }];
  } catch (error) {
    return [STATUSES[(error as Error).name] ?? 502, { error: FAILED }];
  }
}

/** Nothing when there is too much of it. */
async function readBody(request: IncomingMessage): Promise<string | undefined> {
  const pieces: Buffer[] = [];
  let size = 0;
  for await (const piece of request.iterator({ destroyOnReturn: false }) as AsyncIterable<Buffer>) {
    size += piece.length;
    if (size > MAX_BODY) return undefined;
    pieces.push(piece);
  }
  return Buffer.concat(pieces).toString();
}

/** One after the other, in the order in which they came. */
class CompletionQueue {
  readonly #complete: Complete;
  readonly #closed = new AbortController();
  #last: Promise<unknown> = Promise.resolve();
  readonly #counted = new Set<AbortSignal>();

  constructor(complete: Complete) {
    this.#complete = complete;
  }

  get full(): boolean {
    return this.#counted.size >= MAX_REQUESTS || this.#closed.signal.aborted;
  }

  async add(request: CompletionRequest, gone: AbortSignal): Promise<string> {
    const deadline = Date.now() + request.timeoutMs;
    const expired = AbortSignal.timeout(request.timeoutMs);
    const over = AbortSignal.any([expired, gone, this.#closed.signal]);
    // It counts until its program has ended, but not while it only waits for a turn that it no longer wants.
    this.#counted.add(over);
    const uncount = () => void this.#counted.delete(over);
    over.addEventListener('abort', uncount);
    const turn = this.#last.then(async () => {
      const timeoutMs = deadline - Date.now();
      if (over.aborted || timeoutMs < LEAST_MS) throw new Error('Agent request expired');
      over.removeEventListener('abort', uncount);
      return await this.#complete({ ...request, timeoutMs }, over);
    });
    this.#last = turn.catch(() => {}).finally(uncount);
    return await Promise.race([turn, aborted(over)]);
  }

  close(): void {
    this.#closed.abort();
  }
}

const aborted = (signal: AbortSignal) =>
  new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(new Error('Agent request expired')), { once: true });
  });
