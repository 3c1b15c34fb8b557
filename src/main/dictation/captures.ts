import type { CapturePhase } from '#bridge/inputs.ts';
import type { CaptureEvent, CaptureRefusal } from '#shared/wire/desktop.ts';
import type { Off } from '#shell/port.ts';
import { createTurns, type InTurn } from '#shared/utils/in-turn.ts';
import { reasonOf } from '#shared/utils/known-failure.ts';
import { isSession, type ShortcutEvent } from '#main/desktop-bridge/client.ts';
import type { DesktopRequest, ShortcutMode } from './shortcut-settings.ts';

const ACCEPTANCE_MS = 15_000;
const LONGEST_TEXT = 262_144;

interface Capture {
  /** Issued by the desktop bridge, which has tied it to the window that gets the words. Messages call it `session`. */
  id: number;
  /** None for one that was started from the tray. */
  mode: ShortcutMode | undefined;
  accepted: boolean;
  /** The desktop bridge that knew its key has ended: the next key let go is the one. */
  adrift: boolean;
  phase: CapturePhase;
  stopped: boolean;
  /** Its words are no longer wanted, or one piece is missing and what follows would not fit. */
  dropped: boolean;
  nextResult: number;
  text: string;
  /** Resolves when no more words of it will come. */
  over: Promise<void>;
  settle: () => void;
  /** Its requests to the desktop bridge, one after the other. */
  inTurn: InTurn;
}

export interface CaptureSurroundings {
  request: DesktopRequest;
  show: () => void;
  hide: () => void;
  /** Something has changed that the tray shows. */
  onChange: () => void;
  /** A dictation could not begin or failed, or its words were only copied. Nobody else notes why. */
  onFailure: (error: unknown) => void;
}

const ignored = (task: Promise<unknown>) => task.catch(() => {});
/** Nobody speaks any more, so the next dictation can begin. */
const isSpoken = ({ stopped, phase }: Capture) => stopped || ['transcribing', 'done', 'error'].includes(phase);

/**
 * All dictations, each from the press of the key to the last typed word. Somebody speaks in one at a time; those before
 * it may still get their last words, which the recorder hands in first.
 */
export class Captures {
  readonly #around: CaptureSurroundings;
  readonly #captures = new Map<number, Capture>();
  /** The newest, which the recorder's window shows. */
  #current: Capture | undefined;
  /** Raised with every start and end; whoever comes back to another number is late. */
  #generation = 0;
  #starting: Promise<void> | undefined;
  /** The application quits, and nobody begins to speak any more. */
  #ending = false;
  #stopPending = false;
  #listener: ((event: CaptureEvent | CaptureRefusal) => void) | undefined;
  #queue: (CaptureEvent | CaptureRefusal)[] = [];
  #acceptanceTimer: NodeJS.Timeout | undefined;

  constructor(around: CaptureSurroundings) {
    this.#around = around;
  }

  /** Somebody is being listened to, or about to be. */
  get capturing(): boolean {
    return this.#current !== undefined && !isSpoken(this.#current);
  }

  listen(listener: (event: CaptureEvent | CaptureRefusal) => void): Off {
    if (this.#listener) throw new Error('Recorder already registered');
    this.#listener = listener;
    for (const event of this.#queue.splice(0)) listener(event);
    return () => {
      if (this.#listener !== listener) return;
      this.#listener = undefined;
      void ignored(this.cancel());
    };
  }

  canStart(): boolean {
    return !this.#ending && !this.#starting && !this.capturing;
  }

  async start(origin: 'tray'): Promise<void> {
    if (this.#starting) return this.#starting;
    if (!this.canStart()) return;
    const generation = ++this.#generation;
    this.#stopPending = false;
    const starting = this.#begin(origin, generation)
      .catch((error: unknown) => {
        // Nobody waits for it any more.
        if (generation !== this.#generation || this.#ending) throw error;
        this.#refuse(error);
      })
      .finally(() => {
        if (this.#starting === starting) this.#starting = undefined;
      });
    return (this.#starting = starting);
  }

  /** The recorder's window says why no dictation could begin, until somebody closes it. */
  #refuse(error: unknown): void {
    this.#around.onFailure(error);
    void ignored(this.cancel());
    this.#around.show();
    this.#emit({ action: 'refuse', error: (error as Error).message, reason: reasonOf(error) });
  }

  async #begin(origin: 'tray', generation: number): Promise<void> {
    const id = await this.#around.request<unknown>({ method: 'begin', origin });
    if (!isSession(id)) throw new Error('Invalid native capture session');
    if (generation !== this.#generation) await this.#reject(id);
    else this.#adopt(id, undefined);
  }

  async shortcut({ pressed, session: id }: ShortcutEvent, mode: ShortcutMode): Promise<void> {
    const capture = this.#current;
    if (!pressed) {
      if (capture && (capture.id === id || capture.adrift) && (capture.mode ?? mode) === 'hold') this.stop();
    } else if (this.canStart()) this.#adopt(id, mode);
    else {
      if (mode === 'toggle') this.stop();
      if (capture?.id !== id) await this.#reject(id);
    }
  }

  phase(id: number, phase: CapturePhase, issue?: string): void {
    const capture = this.#captures.get(id);
    if (!capture) return;
    if (phase === 'error' && capture.phase !== phase) this.#around.onFailure({ dictation: 'failed', issue });
    capture.phase = phase;
  }

  stop(): void {
    const capture = this.#current;
    // What has ended must stay free for the next press.
    if (!capture || isSpoken(capture)) {
      this.#stopPending = this.#starting !== undefined;
      return;
    }
    capture.stopped = true;
    capture.phase = 'transcribing';
    this.#emit({ session: capture.id, action: 'stop' });
  }

  /** Stops the one that listens. Ends when the words of all are where they belong. */
  async end(): Promise<void> {
    this.#ending = true;
    const current = this.#current;
    if (current) {
      current.stopped = true;
      this.#emit({ session: current.id, action: 'end' });
    }
    await Promise.all([...this.#captures.values()].map(({ over }) => over));
  }

  async accept(id: number): Promise<void> {
    const capture = this.#of(id);
    if (capture.accepted) return;
    await this.#inTurn(capture, async () => {
      await this.#around.request({ method: 'activate', session: id });
      this.#of(id);
      capture.accepted = true;
      if (capture === this.#current) clearTimeout(this.#acceptanceTimer);
    });
  }

  async deliver(id: number, sequence: number, text: string): Promise<'inserted' | 'copied'> {
    const capture = this.#of(id);
    if (!capture.accepted) throw new Error('Recorder has not accepted capture');
    if (!Number.isSafeInteger(sequence) || sequence !== capture.nextResult) {
      throw new Error('Duplicate or out-of-order transcript');
    }
    if (typeof text !== 'string' || Buffer.byteLength(text) > LONGEST_TEXT) throw new Error('Invalid transcript');
    capture.nextResult++;
    return this.#inTurn(capture, async () => {
      capture.text += text;
      // Whoever failed over the words may have typed them already; on the clipboard they are safe in any case.
      const delivered = this.#around.request<unknown>({ method: 'deliver', session: id, text });
      const outcome = await delivered.catch((error: unknown) => {
        this.#around.onFailure(error);
        return 'copied' as const;
      });
      if (outcome === 'copied') await this.#around.request({ method: 'copy', session: id, text: capture.text });
      else if (outcome !== 'inserted') throw new Error('Invalid output outcome');
      return outcome;
    }).catch((error: unknown) => {
      capture.dropped = true;
      throw error;
    });
  }

  async finish(id: number): Promise<void> {
    const capture = this.#of(id);
    await this.#inTurn(capture, async () => {
      await this.#around.request({ method: capture.accepted ? 'finish' : 'reject', session: id });
      this.#captures.delete(id);
      if (this.#current === capture) this.#reset();
    }).finally(capture.settle);
  }

  /** Null: whatever no recorder has accepted yet. */
  async cancelFor(id: number | null): Promise<void> {
    if (id === null ? !this.#current?.accepted : this.#current?.id === id) return this.cancel();
    const earlier = id !== null && this.#captures.get(id);
    if (earlier) await this.#end(earlier);
  }

  /** The desktop bridge has ended. The next run of it puts the words that still come on the clipboard. */
  bridgeLost(): void {
    const capture = this.#current;
    if (!capture) return;
    if (!capture.accepted) void ignored(this.cancel());
    // Of a program that goes on failing, nobody will hear that the key was let go.
    else if (capture.adrift && capture.mode === 'hold') this.stop();
    else capture.adrift = true;
  }

  async cancel(): Promise<void> {
    this.#generation++;
    this.#starting = undefined;
    const current = this.#current ? [this.#current] : [];
    // Without a recorder, no more words come of the earlier ones either.
    const ended = this.#listener ? current : [...this.#captures.values()];
    // At once, so that the next dictation can begin while these are still being closed.
    this.#reset();
    await Promise.all(ended.map((capture) => this.#end(capture)));
  }

  async #end(capture: Capture): Promise<void> {
    const { id } = capture;
    capture.dropped = true;
    this.#captures.delete(id);
    this.#emit({ session: id, action: 'cancel' });
    await capture.inTurn(() => Promise.resolve());
    await ignored(this.#around.request({ method: 'finish', session: id }));
    await ignored(this.#reject(id));
    capture.settle();
  }

  #adopt(id: number, mode: ShortcutMode | undefined): void {
    this.#generation++;
    let settle = () => {};
    const over = new Promise<void>((resolve) => (settle = resolve));
    const capture: Capture = {
      id,
      mode,
      accepted: false,
      adrift: false,
      phase: 'starting',
      stopped: false,
      dropped: false,
      nextResult: 0,
      text: '',
      over,
      settle,
      inTurn: createTurns(),
    };
    this.#current = capture;
    this.#captures.set(id, capture);
    try {
      this.#around.show();
      clearTimeout(this.#acceptanceTimer);
      this.#acceptanceTimer = setTimeout(() => {
        this.#around.onFailure({ dictation: 'failed', issue: 'recorder' });
        void ignored(this.cancel());
      }, ACCEPTANCE_MS);
      this.#emit({ session: id, action: 'start' });
    } catch (error) {
      void ignored(this.cancel());
      throw error;
    }
    if (this.#stopPending) this.stop();
    this.#stopPending = false;
    this.#around.onChange();
  }

  #reset(): void {
    this.#current = undefined;
    this.#queue = [];
    this.#stopPending = false;
    clearTimeout(this.#acceptanceTimer);
    this.#around.hide();
    this.#around.onChange();
  }

  #emit(event: CaptureEvent | CaptureRefusal): void {
    if (this.#listener) this.#listener(event);
    else if (event.action !== 'cancel') this.#queue.push(event);
    this.#around.onChange();
  }

  #of(id: number): Capture {
    const capture = this.#captures.get(id);
    if (!capture) throw new Error('Stale capture session');
    return capture;
  }

  #inTurn<Result>(capture: Capture, work: () => Promise<Result>): Promise<Result> {
    return capture.inTurn(() => {
      if (capture.dropped) throw new Error('Stale capture session');
      return work();
    });
  }

  async #reject(session: number): Promise<void> {
    await this.#around.request({ method: 'reject', session });
  }
}
