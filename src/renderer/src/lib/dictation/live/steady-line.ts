import { abortableDelay } from '../../abortable-delay.ts';
import { backendReachable, connect, type Stenographer } from './connect.ts';

/** A socket that holds back more than this has stalled. */
const MOST_UNSENT = 2 ** 20;
/** Of the frames sent before an utterance settled so many may belong to the next one. */
const OVERLAP_FRAMES = 25;
const RETRY_MS = 500;
/** A backend that has crashed is back by then. */
const MENDING_MS = 30_000;
/** Sound that breaks one connection after the other would go on doing so. */
const MOST_BREAKS = 5;
const END = 'EOF';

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
  readonly #unsettled: (ArrayBuffer | typeof END)[] = [];
  #to: Stenographer | undefined;
  #socket: WebSocket | undefined;
  /** Since something last settled. */
  #breaks = 0;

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
    for (const sound of this.#unsettled) socket.send(sound);
  }

  send(sound: ArrayBuffer | typeof END): void {
    this.#unsettled.push(sound);
    if ((this.#socket?.bufferedAmount ?? 0) > MOST_UNSENT) void this.#mend();
    else this.#socket?.send(sound);
  }

  end(): void {
    this.send(END);
  }

  /** Sound that is of use at its moment only. */
  sendOnce(sound: ArrayBuffer): void {
    if (this.#socket && this.#socket.bufferedAmount <= MOST_UNSENT) this.#socket.send(sound);
  }

  /** The words of what was sent so far are there. */
  settle(): void {
    this.#unsettled.splice(0, this.#unsettled.length - OVERLAP_FRAMES);
    this.#breaks = 0;
  }

  #hangUp(): void {
    const socket = this.#socket;
    this.#socket = undefined;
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
