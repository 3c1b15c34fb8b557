import { END_OF_DICTATION as END, FRAME_KIND } from '#shared/wire/talks.ts';
import { abortableDelay } from '../../abortable-delay.ts';
import { backendReachable, connect, type Stenographer } from './connect.ts';
import { tagFrame } from './pcm.ts';

/** The socket is given so much at a time; the rest waits here, where a break can't lose it. */
const MOST_UNSENT = 2 ** 18;
/** How often the rest is looked after. */
const PUMP_MS = 100;
/** A socket that has taken nothing for so long has stalled. */
const STALLED_MS = 10_000;
/** Of the frames sent before an utterance settled so many may belong to the next one, if nobody says when it ended. */
const OVERLAP_FRAMES = 25;
/** Of settled sound so much stays: the backend may yet tell that it has missed something in it. */
const REMEMBERED_FRAMES = 6000;
const FRAMES_PER_SECOND = 50;
/** A word may begin more softly than what counts as speech. */
const MARGIN_S = 0.3;
const RETRY_MS = 500;
/** A backend that has crashed is back by then. */
const MENDING_MS = 30_000;
/** Sound that breaks one connection after the other would go on doing so. */
const MOST_BREAKS = 5;

const soundIn = (sent: readonly (ArrayBuffer | typeof END)[]) => sent.filter((one) => one !== END);

interface LineOptions {
  signal: AbortSignal;
  onMessage: (data: unknown) => void;
  /** The connection broke, and what is heard next begins with an empty text; or there is another one. */
  onBroken: (broken: boolean) => void;
  onFailure: (error: unknown) => void;
}

/** Brings sound to the backend. What hasn't become settled words goes out again when the connection breaks. */
export class SteadyLine {
  readonly #options: LineOptions;
  readonly #sound: (ArrayBuffer | typeof END)[] = [];
  /** Where in the sound begins what hasn't become settled words. */
  #settled = 0;
  /** Where in the sound this connection began; below zero once that was let go. */
  #began = 0;
  #to: Stenographer | undefined;
  #socket: WebSocket | undefined;
  /** The next that this connection gets. */
  #next = 0;
  #pump: ReturnType<typeof setTimeout> | undefined;
  /** When the socket last took something. */
  #tookAt = 0;
  /** Since something last settled. */
  #breaks = 0;

  constructor(options: LineOptions) {
    this.#options = options;
    options.signal.addEventListener('abort', () => this.#hangUp());
  }

  get isOpen(): boolean {
    return this.#socket !== undefined;
  }

  /** What was sent before comes first. */
  async open(to: Stenographer): Promise<void> {
    const { signal, onMessage } = this.#options;
    this.#to = to;
    const socket = await connect(to, signal);
    socket.onclose = socket.onerror = () => void this.#mend();
    socket.onmessage = ({ data }) => onMessage(data);
    this.#socket = socket;
    this.#began = this.#next = this.#settled;
    this.#tookAt = performance.now();
    this.#flow();
  }

  send(sound: ArrayBuffer | typeof END): void {
    this.#sound.push(sound);
    this.#flow();
  }

  /** Hands on what the socket can take, and comes back for the rest. */
  #flow(): void {
    const socket = this.#socket;
    if (!socket || this.#pump) return;
    while (this.#next < this.#sound.length && socket.bufferedAmount < MOST_UNSENT) {
      const next = this.#sound[this.#next++]!;
      const tagged = this.#to?.aec && next !== END;
      socket.send(tagged ? tagFrame(new Int16Array(next), FRAME_KIND.microphone) : next);
      this.#tookAt = performance.now();
    }
    if (this.#next === this.#sound.length) return;
    if (performance.now() - this.#tookAt > STALLED_MS) return void this.#mend();
    this.#pump = setTimeout(() => {
      this.#pump = undefined;
      this.#flow();
    }, PUMP_MS);
  }

  end(): void {
    this.send(END);
  }

  /** Sound that is of use at its moment only. */
  sendOnce(sound: ArrayBuffer): void {
    if (this.#socket && this.#socket.bufferedAmount <= MOST_UNSENT) this.#socket.send(sound);
  }

  /** The words of what was said until then, in seconds of this connection, are there. */
  settle(end?: number): void {
    const place = end === undefined ? this.#next - OVERLAP_FRAMES : this.#began + Math.ceil(end * FRAMES_PER_SECOND);
    this.#settled = Math.max(this.#settled, Math.min(place, this.#next));
    const old = this.#sound.splice(0, Math.max(0, this.#settled - REMEMBERED_FRAMES)).length;
    this.#settled -= old;
    this.#began -= old;
    this.#next -= old;
    this.#breaks = 0;
  }

  get unsettled(): ArrayBuffer[] {
    return soundIn(this.#sound.slice(this.#settled));
  }

  /** What was heard between two moments, in seconds of this connection. */
  between(start: number, end: number): ArrayBuffer[] {
    const place = (seconds: number) => Math.max(0, this.#began + Math.round(seconds * FRAMES_PER_SECOND));
    return soundIn(this.#sound.slice(place(start - MARGIN_S), place(end + MARGIN_S)));
  }

  #hangUp(): void {
    const socket = this.#socket;
    this.#socket = undefined;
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
