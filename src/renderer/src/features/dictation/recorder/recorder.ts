import { createStore } from 'zustand/vanilla';
import type { OndrelleBridge } from '#bridge/table.ts';
import { abortableDelay } from '#page/lib/abortable-delay.ts';
import { isBackendReachable } from '#page/lib/backend/stage.ts';
import { getBackendStatusSnapshot, subscribeBackendStatus } from '#page/lib/backend/status.ts';
import { keepDictation, type Keeper } from '#page/lib/dictation/keep-dictation.ts';
import { isListening, type DictationState } from '#page/lib/dictation/live/dictation-state.ts';
import type { DictationResult } from '#page/lib/dictation/live/handover.ts';
import { LiveDictation } from '#page/lib/dictation/live/live-dictation.ts';
import { Unheard } from '#page/lib/dictation/live/unheard.ts';
import { tellReason } from '#page/lib/failure/known-reason.ts';
import { askInStudio } from '#page/lib/models/model-licence.ts';
import { dictationSeparator, trimBlanks } from '#shared/utils/capture-protocol.ts';
import type { CaptureEvent, CaptureRefusal } from '#shared/wire/desktop.ts';

const FINISH_MS = 700;
/** Time to read that the text is on the clipboard. */
const COPIED_MS = 4000;

/** What became of the text, unless it was typed. */
export type Delivery = 'copied' | 'failed' | null;

interface View {
  live: LiveDictation;
  delivery: Delivery;
  /** Why no dictation could begin. */
  refusal: string | null;
}

/** One press of the dictation key. */
interface Capture {
  /** The host's number for it. */
  id: number;
  live: LiveDictation;
  /** Aborted when the window has nothing more to show of it. */
  life: AbortController;
  /** Of the next piece. */
  sequence: number;
  typed: string;
  delivery: Delivery;
  /** Once the host has agreed, and the words of those before are out, its own can follow. */
  turn: Promise<unknown>;
  /** Ends when every piece so far is out; one that fails ends it for good. */
  output: Promise<unknown>;
  /** What became of the words before, where that is still to be told. */
  before: Promise<Delivery>;
  /** The same once its own words are out, too. */
  over: PromiseWithResolvers<Delivery>;
  keep: Keeper;
}

async function backendGone(): Promise<void> {
  const { promise, resolve } = Promise.withResolvers<void>();
  const look = () => {
    if (!isBackendReachable(getBackendStatusSnapshot().stage)) resolve();
  };
  const stop = subscribeBackendStatus(look);
  look();
  await promise;
  stop();
}

/** Turns each press of the dictation key into a dictation, and its words into pieces for the host to type. */
export class Recorder {
  readonly #host: OndrelleBridge['capture'] | undefined;
  readonly #unheard = new Unheard();
  /** What the window shows. */
  readonly view = createStore<View>(() => this.#nothing());
  /** The newest. Those before it may still be writing down their last words. */
  #capture: Capture | undefined;
  #wordsOut: Promise<Delivery> = Promise.resolve(null);

  constructor(host: OndrelleBridge['capture'] | undefined) {
    this.#host = host;
  }

  /** Until the returned leave. */
  listen(): () => void {
    const stop = this.#host?.onEvent((event) => this.#obey(event));
    const stopAsking = askInStudio();
    this.#host?.ready().catch(() => this.view.setState({ delivery: 'failed' }));
    return () => {
      stop?.();
      stopAsking();
      if (this.#capture) this.cancel();
    };
  }

  cancel(): void {
    const id = this.#capture?.id ?? null;
    this.view.getState().live.cancel();
    this.#leave();
    this.#host?.cancel(id).catch(() => {});
  }

  /** In the studio. What was said stays here meanwhile, and can be listened to once more. */
  setUp(): void {
    this.#host?.setUp().catch(() => {});
  }

  async copy(): Promise<void> {
    const { live } = this.view.getState();
    const capture = this.#capture;
    const copied = navigator.clipboard.writeText(live.getSnapshot().text);
    const delivery = await copied.then(
      () => 'copied' as const,
      () => 'failed' as const,
    );
    if (capture) this.#tell(capture, delivery);
  }

  #nothing(): View {
    return { live: new LiveDictation(this.#unheard), delivery: null, refusal: null };
  }

  #obey(event: CaptureEvent | CaptureRefusal): void {
    if (event.action === 'refuse') {
      this.#leave();
      this.view.setState({ refusal: tellReason(event.error, event.reason) });
      return;
    }
    const { session: id, action } = event;
    const capture = this.#capture;
    if (action === 'start') {
      if (!capture || !isListening(capture.live.getSnapshot())) this.#start(id);
      return;
    }
    if (capture?.id !== id) return;
    if (action === 'cancel') {
      if (isListening(capture.live.getSnapshot())) capture.live.cancel();
      return this.#leave();
    }
    const heardAll = capture.live.stop();
    if (action === 'end') void this.#end(capture, heardAll);
  }

  /** The application quits. The window may go before the last words come; if they do come, they take this place. */
  async #end(capture: Capture, heardAll: Promise<void>): Promise<void> {
    const { id, live } = capture;
    const leave = () => live.getSnapshot().stage === 'transcribing' && live.leaveUnsettled();
    leave();
    this.#sendOn(capture);
    await Promise.all([heardAll, backendGone()]);
    // Nobody is there to write them down: what was said waits in the studio.
    leave();
    this.#host?.finish(id).catch(() => {});
  }

  #start(id: number): void {
    if (!this.#host) return;
    if (this.#capture) this.#sendOn(this.#capture);
    // Nobody waits with speaking until the host has agreed; typing does.
    const accepted = this.#host.accept(id);
    const before = this.#wordsOut;
    const turn = Promise.all([accepted, before]);
    const live = new LiveDictation(this.#unheard);
    const capture: Capture = {
      id,
      live,
      life: new AbortController(),
      sequence: 0,
      typed: '',
      delivery: null,
      turn,
      output: turn,
      before,
      over: Promise.withResolvers(),
      keep: keepDictation({ typed: true }),
    };
    this.#capture = capture;
    this.#wordsOut = capture.over.promise;
    this.view.setState({ live, delivery: null, refusal: null });
    turn.catch(() => this.#giveUp(capture));
    let { stage } = live.getSnapshot();
    live.subscribe(() => {
      const state = live.getSnapshot();
      if (state.stage !== stage) this.#enter(capture, state);
      ({ stage } = state);
    });
    void live.start((result, state) => {
      // Words that never settled aren't typed into anybody's letter, and aren't lost either.
      if (state) return capture.keep(result, state);
      return this.#handOver(capture, result);
    });
  }

  /** Somebody speaks on, or the application quits: it ends without the window. */
  #sendOn({ id, life, over }: Capture): void {
    life.abort();
    void over.promise.then(() => this.#host?.finish(id)).catch(() => {});
  }

  /** Typed first and kept second: a full history must not cost the words. */
  #handOver(capture: Capture, result: DictationResult): number | undefined {
    const text = trimBlanks(result.refined_text || result.text || '');
    const piece = dictationSeparator(capture.typed, text) + text;
    const sequence = capture.sequence++;
    capture.typed += piece;
    // Handed over at once: what the host has is typed even if the next dictation begins before that.
    const delivered = capture.turn.then(async () => {
      const outcome = await this.#host?.deliver(capture.id, sequence, piece);
      if (outcome === 'copied') this.#tell(capture, 'copied');
    });
    capture.output = Promise.all([capture.output, delivered]);
    capture.output.catch(() => this.#giveUp(capture));
    return capture.keep(result);
  }

  #enter(capture: Capture, { stage }: DictationState): void {
    this.#tellPhase(capture);
    if (stage === 'done' || stage === 'error') void this.#finish(capture);
  }

  async #finish(capture: Capture): Promise<void> {
    const { id, live, life, before, output, over } = capture;
    try {
      await output;
      const earlier = await before;
      if (earlier && !capture.delivery) this.#tell(capture, earlier);
    } catch {
      this.#giveUp(capture);
    }
    over.resolve(this.#capture === capture ? null : capture.delivery);
    live.admitUnheard();
    const { stage, text } = live.getSnapshot();
    // Whatever else there is to say stays in the window until somebody has read it.
    if (stage !== 'done' || !text || capture.delivery === 'failed') return;
    try {
      await abortableDelay(capture.delivery === 'copied' ? COPIED_MS : FINISH_MS, life.signal);
      await this.#host?.finish(id);
      if (this.#capture === capture) this.#leave();
    } catch {
      if (!life.signal.aborted) this.#giveUp(capture);
    }
  }

  /** No more can be typed. What is said until now still becomes text, in the window and in the history. */
  #giveUp(capture: Capture): void {
    this.#tell(capture, 'failed');
    void capture.live.stop();
  }

  #leave(): void {
    const capture = this.#capture;
    this.#capture = undefined;
    capture?.life.abort();
    capture?.over.resolve(capture.before);
    this.view.setState(this.#nothing());
  }

  #tell(capture: Capture, delivery: Delivery): void {
    capture.delivery = delivery;
    if (this.#capture === capture) this.view.setState({ delivery });
    this.#tellPhase(capture);
  }

  #tellPhase({ id, live, delivery }: Capture): void {
    const { stage, issue = delivery === 'failed' ? 'typing' : undefined, microphoneFault } = live.getSnapshot();
    const phase = delivery === 'failed' ? 'error' : stage;
    const why = microphoneFault ? `${issue} ${microphoneFault}` : issue;
    if (phase !== 'idle') this.#host?.phase(id, phase, why).catch(() => {});
  }
}
