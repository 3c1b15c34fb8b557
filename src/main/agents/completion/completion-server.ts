/*
 * Answers POST /complete over a backend bridge: the body is read and checked, the request joins a
 * queue that calls the given function for one request at a time, and the outcome becomes a status
 * with a JSON body. Eight requests may count at once; a ninth gets 429 without waiting.
 */
import type { IncomingMessage } from 'node:http';
import { unlessAborted } from '#shared/utils/unless-aborted.ts';
import { openBackendBridge, type BackendBridge } from '#main/backend/backend-bridge.ts';
import { readBody } from '#node/http/read-body.ts';
import { createTurns } from '#shared/utils/in-turn.ts';
import { reasonOf } from '#shared/utils/known-failure.ts';
import { AGENT_BUSY } from '#shared/wire/agents.ts';
import { readCompletionRequest, type CompletionRequest } from './completion-request.ts';

type Answer = [status: number, body: { text: string } | { error: string }];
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
export async function startCompletionServer(complete: Complete): Promise<BackendBridge> {
  const queue = new CompletionQueue(complete);
  const bridge = await openBackendBridge((request, gone) => answer(request, queue, gone), ARRIVES_WITHIN_MS);
  return {
    ...bridge,
    close() {
      // The queue goes first: its abort ends the requests that still wait for an answer.
      queue.close();
      return bridge.close();
    },
  };
}

const BUSY: Answer = [429, { error: AGENT_BUSY }];

async function answer(request: IncomingMessage, queue: CompletionQueue, gone: AbortSignal): Promise<Answer> {
  if (request.method !== 'POST' || request.url !== '/complete') return [404, { error: 'Not found' }];
  const body = await readBody(request, MAX_BODY);
  if (!body) return [413, { error: 'Request too large' }];
  const wanted = readCompletionRequest(body.toString());
  if (!wanted) return [400, { error: 'Invalid request' }];
  // Nothing is awaited between this check and the counting at the start of add, so requests that
  // arrive together can't exceed the limit.
  if (queue.full) return BUSY;
  try {
    return [200, { text: await queue.add(wanted, gone) }];
  } catch (error) {
    if (reasonOf(error)?.kind === 'agent_busy') return BUSY;
    return [STATUSES[(error as Error).name] ?? 502, { error: FAILED }];
  }
}

/** One after the other, in the order in which they came. */
class CompletionQueue {
  readonly #complete: Complete;
  readonly #closed = new AbortController();
  readonly #inTurn = createTurns();
  readonly #counted = new Set<AbortSignal>();

  constructor(complete: Complete) {
    this.#complete = complete;
  }

  get full(): boolean {
    return this.#counted.size >= MAX_REQUESTS || this.#closed.signal.aborted;
  }

  async add(request: CompletionRequest, gone: AbortSignal): Promise<string> {
    // The time runs from arrival: of 60,000 ms, a request that waits 45,000 for its turn leaves
    // its program 15,000.
    const deadline = Date.now() + request.timeoutMs;
    const expired = AbortSignal.timeout(request.timeoutMs);
    const over = AbortSignal.any([expired, gone, this.#closed.signal]);
    // It counts until its program has ended, but not while it only waits for a turn that it no longer wants.
    this.#counted.add(over);
    const uncount = () => void this.#counted.delete(over);
    over.addEventListener('abort', uncount);
    const turn = this.#inTurn(async () => {
      try {
        const timeoutMs = deadline - Date.now();
        if (over.aborted || timeoutMs < LEAST_MS) throw new Error('Agent request expired');
        // From here on an abort no longer frees the place. The program may still be ending, so
        // only the finally below does.
        over.removeEventListener('abort', uncount);
        return await this.#complete({ ...request, timeoutMs }, over);
      } finally {
        uncount();
      }
    });
    // Whoever asked is released as soon as the request is over, while the turn itself lasts until
    // its program has ended and holds back the next one.
    return await unlessAborted(turn, over).catch((error: unknown) => {
      throw over.aborted ? new Error('Agent request expired') : error;
    });
  }

  close(): void {
    this.#closed.abort();
  }
}
