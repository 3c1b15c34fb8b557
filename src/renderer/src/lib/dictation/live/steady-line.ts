import { END_OF_DICTATION as END, FRAME_KIND } from '#shared/wire/talks.ts';
import { abortableDelay } from '../../abortable-delay.ts';
import { backendReachable, connect, type Stenographer } from './connect.ts';
import { Failure } from './failure.ts';
import { tagFrame } from './pcm.ts';
import { Tape } from './tape.ts';

/** The socket is given so much at a time; the rest waits here, where a break can't lose it. */
const MOST_UNSENT = 2 ** 18;
/** How often the rest is looked after. */
const PUMP_MS = 100;
/** A socket that has taken nothing for so long has stalled. */
const STALLED_MS = 10_000;
const RETRY_MS = 500;
/** A backend that has crashed is back by then. */
const MENDING_MS = 30_000;
/** Sound that breaks one connection after the other would go on doing so. */
const MOST_BREAKS = 5;

interface LineOptions {
  signal: AbortSignal;
  onMessage: (data: unknown) => void;
  /** The connection broke, and what is heard next begins with an empty text; or there is another one. */
  onBroken: (broken: boolean) => void;
  onFailure: (error: unknown) => void;
}

/** Brings sound to the backend. What hasn't become settled words goes out again when the connection breaks. */
export class SteadyLine {
  readonly tape = new Tape();
  readonly #options: LineOptions;
  readonly #startedAt = performance.now();
  #to: Stenographer | undefined;
  #socket: WebSocket | undefined;
  #pump: ReturnType<typeof setTimeout> | undefined;
  /** When the socket last took something. */
  #tookAt = 0;
  /** Since something last settled. */
  #breaks = 0;
  /** The last words are waited for until then. */
  #deadline: ReturnType<typeof setTimeout> | undefined;

  constructor(options: LineOptions) {
    this.#options = options;
    options.signal.addEventListener('abort', () => this.#hangUp());
  }

  /** What was sent before comes first. */
  async open(to: Stenographer): Promise<void> {
    const { signal, onMessage } = this.#options;
    this.#to = to;
    const socket = await connect(to, signal);
    socket.onclose = socket.onerror = () => void this.#mend();
    socket.onmessage = ({ data }) => onMessage(data);
    this.#socket = socket;
    this.tape.rewind();
    this.#tookAt = performance.now();
    this.#flow();
    this.#awaitLastWords();
  }

  send(sound: ArrayBuffer | typeof END): void {
    this.tape.add(sound);
    this.#flow();
  }

  /** Hands on what the socket can take, and comes back for the rest. */
  #flow(): void {
    const socket = this.#socket;
    if (!socket || this.#pump) return;
    while (!this.tape.isSent && socket.bufferedAmount < MOST_UNSENT) {
      const next = this.tape.next();
      const tagged = this.#to?.aec && next !== END;
      socket.send(tagged ? tagFrame(new Int16Array(next), FRAME_KIND.microphone) : next);
      this.#tookAt = performance.now();
    }
    if (this.tape.isSent) return;
    if (performance.now() - this.#tookAt > STALLED_MS) return void this.#mend();
    this.#pump = setTimeout(() => {
      this.#pump = undefined;
      this.#flow();
    }, PUMP_MS);
  }

  end(): void {
    this.send(END);
    this.#awaitLastWords();
  }

  /** Without a connection nobody can answer: whoever mends it gives up in time, and names the cause. */
  #awaitLastWords(): void {
    clearTimeout(this.#deadline);
    if (!this.tape.isOver || !this.#socket) return;
    const elapsed = performance.now() - this.#startedAt;
    const patience = Math.min(120_000, Math.max(15_000, elapsed + 10_000));
    this.#deadline = setTimeout(() => this.#options.onFailure(new Failure('transcription')), patience);
  }

  /** Sound that is of use at its moment only. */
  sendOnce(sound: ArrayBuffer): void {
    if (this.tape.isOver || !this.#socket || this.#socket.bufferedAmount > MOST_UNSENT) return;
    this.#socket.send(sound);
  }

  /** The words of what was said until then, in seconds of this connection, are there. */
  settle(end?: number): void {
    this.tape.settle(end);
    this.#breaks = 0;
  }

  #hangUp(): void {
    const socket = this.#socket;
    this.#socket = undefined;
    clearTimeout(this.#deadline);
    clearTimeout(this.#pump);
    this.#pump = undefined;
    if (!socket) return;
    socket.onclose = socket.onerror = socket.onmessage = null;
    socket.close();
  }

  async #mend(): Promise<void> {
    const { signal, onBroken, onFailure } = this.#options;
    this.#hangUp();
    onBroken(true);
    const patience = AbortSignal.any([signal, AbortSignal.timeout(MENDING_MS)]);
    try {
      if (++this.#breaks > MOST_BREAKS) throw new Error('Connection closed');
      while (!(await this.#reopen(patience))) await abortableDelay(RETRY_MS, patience);
      onBroken(false);
    } catch (error) {
      if (!signal.aborted) onFailure(error);
    }
  }

  #reopen(patience: AbortSignal): Promise<boolean> {
    const opened = backendReachable(patience).then(() => this.open(this.#to!));
    return opened.then(
      () => true,
      () => false,
    );
  }
}
