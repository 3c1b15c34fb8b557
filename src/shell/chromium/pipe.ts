/*
 * Carries commands to the browser, and answers and events back, as JSON text over two streams. A
 * session adds its id to what it sends and picks events by it, while the one pipe numbers the
 * commands, keeps the promises that wait for answers and cuts the incoming bytes into messages.
 * When a stream fails or the input closes, waiting and later commands are rejected with
 * BrowserGone.
 */
import type { Readable, Writable } from 'node:stream';
import type { Off } from '../port.ts';
import { Listeners } from '../listeners.ts';
import type { Events, Result } from './protocol.ts';

type AnyEvent = { method: string; params: object; sessionId?: string };
interface Answer {
  id?: number;
  result?: unknown;
  error?: { message: string };
}

export class BrowserGone extends Error {
  constructor() {
    super('The browser has ended');
  }
}

/** One conversation inside the pipe: with the browser itself, or with one page or worker of it. */
export class Session {
  readonly #pipe: Pipe;
  readonly id: string | undefined;

  constructor(pipe: Pipe, id?: string) {
    this.#pipe = pipe;
    this.id = id;
  }

  get browser(): Session {
    return this.#pipe.browser;
  }

  attach(targetId: string): Promise<Session> {
    return this.#pipe.attach(targetId);
  }

  send<Method extends string>(method: Method, params: object = {}): Promise<Result<Method>> {
    return this.#pipe.send(method, params, this.id) as Promise<Result<Method>>;
  }

  on<Name extends keyof Events>(name: Name, listener: (event: Events[Name]) => void): Off {
    return this.#pipe.events.add((event) => {
      // The browser's own session has no id, so it hears just the events that carry none.
      if (event.method === name && event.sessionId === this.id) listener(event.params as Events[Name]);
    });
  }
}

/** The browser's debugging pipe: JSON messages that end with a NUL. */
export class Pipe {
  readonly events = new Listeners<[AnyEvent]>();
  readonly browser = new Session(this);
  readonly #waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  readonly #output: Writable;
  /** What is at the other end speaks another language: no more is asked of it. */
  onRubbish: () => void = () => {};
  #last = 0;
  #closed = false;

  constructor(output: Writable, input: Readable) {
    this.#output = output;
    output.on('error', () => this.#close());
    input.on('error', () => this.#close());
    input.on('close', () => this.#close());
    let parts: Buffer[] = [];
    input.on('data', (chunk: Buffer) => {
      let start = 0;
      // A chunk may end one message, hold others whole and begin the next. Of the bytes `ab\0cd`,
      // `ab` ends a message together with the parts kept before, and `cd` waits for the next
      // chunk.
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        parts.push(chunk.subarray(start, end));
        // Joined as bytes before decoding, or a character split between two chunks would be
        // garbled.
        const text = (parts.length === 1 ? parts[0]! : Buffer.concat(parts)).toString();
        parts = [];
        start = end + 1;
        const message = readMessage(text);
        if (message) this.#receive(message);
        else {
          this.#close();
          this.onRubbish();
        }
      }
      if (start < chunk.length) parts.push(chunk.subarray(start));
    });
  }

  async attach(targetId: string): Promise<Session> {
    const { sessionId } = await this.browser.send('Target.attachToTarget', { targetId, flatten: true });
    return new Session(this, sessionId);
  }

  send(method: string, params: object, sessionId?: string): Promise<unknown> {
    if (this.#closed) return Promise.reject(new BrowserGone());
    const id = ++this.#last;
    return new Promise((resolve, reject) => {
      // Entered before the write, so that an answer finds its promise.
      this.#waiting.set(id, { resolve, reject });
      this.#output.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
    });
  }

  #receive(message: Answer | AnyEvent): void {
    if ('method' in message) return this.events.emit(message);
    // Ids begin at 1, so 0 finds nothing and an answer without an id is dropped.
    const waiting = this.#waiting.get(message.id ?? 0);
    if (!waiting) return;
    this.#waiting.delete(message.id ?? 0);
    if (message.error) waiting.reject(new Error(message.error.message));
    else waiting.resolve(message.result);
  }

  #close(): void {
    this.#closed = true;
    for (const { reject } of this.#waiting.values()) reject(new BrowserGone());
    this.#waiting.clear();
  }
}

function readMessage(text: string): Answer | AnyEvent | undefined {
  try {
    const message: unknown = JSON.parse(text);
    // Numbers, strings and null are valid JSON too, but the `in` check in #receive would throw on
    // them.
    return message instanceof Object ? message : undefined;
  } catch {
    return undefined;
  }
}
