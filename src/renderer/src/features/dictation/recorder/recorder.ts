import { createStore } from 'zustand/vanilla';
import type { OndrelleBridge } from '#bridge/table.ts';
import { abortableDelay } from '#page/lib/abortable-delay.ts';
import { LiveDictation, type DictationResult, type DictationState } from '#page/lib/dictation/live/live-dictation.ts';
import { keepDictation, type Keeper } from '#page/lib/dictation/keep-dictation.ts';
import { dictationSeparator, trimBlanks } from '#shared/utils/capture-protocol.ts';
import type { CaptureEvent } from '#shared/wire/desktop.ts';

const FINISH_MS = 700;
/** Time to read that the text is on the clipboard. */
const COPIED_MS = 4000;

/** What became of the text, unless it was typed. */
export type Delivery = 'copied' | 'failed' | null;

/** One press of the dictation key. */
interface Session {
  /** The host's number for it. */
  id: number;
  /** Aborted when the window has nothing more to do with it. */
  life: AbortController;
  stopAsked: boolean;
  /** Of the next piece. */
  sequence: number;
  typed: string;
  /** Once the host has agreed, it takes pieces. */
  accepted: Promise<void>;
  /** Ends when every piece so far is out; one that fails ends it for good. */
  output: Promise<unknown>;
  keep: Keeper;
}

/** Turns each press of the dictation key into a dictation, and its words into pieces for the host to type. */
export class Recorder {
  readonly live = new LiveDictation();
  readonly delivery = createStore<{ delivery: Delivery }>(() => ({ delivery: null }));
  readonly #host: OndrelleBridge['capture'] | undefined;
  #session: Session | undefined;

  constructor(host: OndrelleBridge['capture'] | undefined) {
    this.#host = host;
    let before = this.live.getSnapshot();
    this.live.subscribe(() => {
      const state = this.live.getSnapshot();
      if (state.stage !== before.stage) this.#enter(state);
      before = state;
    });
  }

  /** Until the returned leave. */
  listen(): () => void {
    const stop = this.#host?.onEvent((event) => this.#obey(event));
    this.#host?.ready().catch(() => this.#tell('failed'));
    return () => {
      stop?.();
      if (this.#session) this.cancel();
    };
  }

  async stop(): Promise<void> {
    await this.live.stop();
  }

  cancel(): void {
    const id = this.#session?.id ?? null;
    this.#leave();
    this.#host?.cancel(id).catch(() => {});
  }

  async copy(): Promise<void> {
    const copied = navigator.clipboard.writeText(this.live.getSnapshot().text);
    this.#tell(
      await copied.then(
        () => 'copied',
        () => 'failed',
      ),
    );
  }

  #obey({ session: id, action }: CaptureEvent): void {
    if (action === 'start') {
      if (!this.#session) void this.#start(id);
      return;
    }
    if (this.#session?.id !== id) return;
    if (action === 'cancel') return this.#leave();
    this.#session.stopAsked = true;
    void this.stop();
  }

  async #start(id: number): Promise<void> {
    if (!this.#host) return;
    this.#leave();
    // Nobody waits with speaking until the host has agreed; typing does.
    const accepted = this.#host.accept(id);
    const session: Session = {
      id,
      life: new AbortController(),
      stopAsked: false,
      sequence: 0,
      typed: '',
      accepted,
      output: accepted,
      keep: keepDictation(),
    };
    this.#session = session;
    this.delivery.setState({ delivery: null });
    accepted.catch(() => this.#giveUp(session));
    await this.live.start((result) => this.#handOver(session, result));
    if (session.stopAsked && this.#session === session) await this.stop();
  }

  /** Typed first and kept second: a full history must not cost the words. */
  #handOver(session: Session, result: DictationResult): void {
    const text = trimBlanks(result.refined_text || result.text || '');
    const piece = dictationSeparator(session.typed, text) + text;
    const sequence = session.sequence++;
    session.typed += piece;
    // Handed over at once: what the host has is typed even if the next dictation begins before that.
    const delivered = session.accepted.then(async () => {
      const outcome = await this.#host?.deliver(session.id, sequence, piece);
      if (outcome === 'copied' && this.#session === session) this.#tell('copied');
    });
    session.output = Promise.all([session.output, delivered]);
    session.output.catch(() => this.#giveUp(session));
    session.keep(result);
  }

  #enter({ stage, text, settled }: DictationState): void {
    this.#tellPhase();
    if (stage === 'done' && text && this.#session) void this.#finish(this.#session);
    // Words that never settled aren't typed into anybody's letter, and aren't lost either.
    const rest = text.slice(settled).trim();
    if (stage !== 'error' || !rest) return;
    try {
      this.#session?.keep({ text: rest });
    } catch {
      // They still stand in the window.
    }
  }

  async #finish(session: Session): Promise<void> {
    try {
      await session.output;
      const { delivery } = this.delivery.getState();
      await abortableDelay(delivery === 'copied' ? COPIED_MS : FINISH_MS, session.life.signal);
      await this.#host?.finish(session.id);
      if (this.#session === session) this.#leave();
    } catch {
      this.#giveUp(session);
    }
  }

  /** No more can be typed. What is said until now still becomes text, in the window and in the history. */
  #giveUp(session: Session): void {
    if (this.#session !== session) return;
    session.stopAsked = true;
    this.#tell('failed');
    void this.stop();
  }

  #leave(): void {
    this.#session?.life.abort();
    this.#session = undefined;
    this.live.cancel();
  }

  #tell(delivery: Delivery): void {
    this.delivery.setState({ delivery });
    this.#tellPhase();
  }

  #tellPhase(): void {
    const { stage } = this.live.getSnapshot();
    const phase = this.delivery.getState().delivery === 'failed' ? 'error' : stage;
    if (this.#session && phase !== 'idle') this.#host?.phase(this.#session.id, phase).catch(() => {});
  }
}
