import type { Agent } from 'node:http';
import { requestBytes } from '#main/network/http-client.ts';
import type { Off } from '#shell/port.ts';

const PATIENCE_MS = 30_000;
/** A photo may have two megabytes; all other answers are short. */
export const LONGEST_ANSWER = 2 * 1024 * 1024;

export class CloudDisabledError extends Error {
  override readonly name = 'CloudDisabledError';
  constructor() {
    super('Ondrelle Cloud is switched off');
  }
}

export interface CloudRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: string;
}
export interface CloudAnswer {
  status: number;
  contentType: string;
  /** Empty when there was more than `LONGEST_ANSWER`. */
  body: Buffer;
}
export interface CloudRequestOptions {
  /** The one request that may still go out after a stop. */
  final?: boolean;
  /** An address that the cloud has given us, such as that of a photo. */
  serverIssued?: boolean;
  timeoutMs?: number;
}

interface CloudActivityOptions {
  allowed: () => boolean;
  origins: ReadonlySet<string>;
  /** The way to an address, which may lead through a proxy. */
  agentFor?: (url: URL) => Agent | undefined;
}

/** The one door through which every request to the cloud goes. It is shut while nobody wants an account. */
export class CloudActivity {
  readonly #options: CloudActivityOptions;
  readonly #hooks = new Set<() => void>();
  #running = new AbortController();
  #finalLeft = false;

  constructor(options: CloudActivityOptions) {
    this.#options = options;
  }

  async fetch(
    address: string,
    { method = 'GET', headers = {}, body }: CloudRequest = {},
    { final = false, serverIssued = false, timeoutMs = PATIENCE_MS }: CloudRequestOptions = {},
  ): Promise<CloudAnswer> {
    if (!this.#options.allowed()) {
      if (!final || !this.#finalLeft) throw new CloudDisabledError();
      this.#finalLeft = false;
    }
    const url = new URL(address);
    if (serverIssued) {
      if (url.protocol !== 'https:') throw new Error('Refusing a server-issued link that is not https');
    } else if (!this.#options.origins.has(url.origin)) {
      throw new Error('Refusing a request outside the Ondrelle Cloud origin');
    }

    const late = new AbortController();
    const timer = setTimeout(() => late.abort(new Error('timeout')), timeoutMs).unref();
    try {
      const answer = await requestBytes(url, {
        method,
        headers,
        body,
        redirects: 'refuse',
        agentFor: this.#options.agentFor,
        signal: AbortSignal.any([this.#running.signal, late.signal]),
        maxBytes: LONGEST_ANSWER,
      });
      return { status: answer.status, contentType: answer.headers['content-type'] ?? '', body: answer.body };
    } finally {
      clearTimeout(timer);
    }
  }

  /** Ends all that is under way. One last request may follow, which tells the cloud. */
  stop(): void {
    const stopped = this.#running;
    this.#running = new AbortController();
    this.#finalLeft = true;
    stopped.abort(new CloudDisabledError());
    for (const hook of this.#hooks) hook();
  }

  onStop(hook: () => void): Off {
    this.#hooks.add(hook);
    return () => void this.#hooks.delete(hook);
  }
}

export const succeeded = (status: number): boolean => status >= 200 && status < 300;
