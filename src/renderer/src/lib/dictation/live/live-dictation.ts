import { createStore } from 'zustand/vanilla';
import { classifySherpaFinal } from '#shared/utils/capture-protocol.ts';
import { type DictationMessage, FRAME_KIND } from '#shared/wire/talks.ts';
import { getAecEnabled } from '../../audio/echo-cancellation.ts';
import { subscribeFarEnd } from '../../audio/far-end.ts';
import { beginAppActivity } from '../../backend/activities.ts';
import { announceModelLicenceRequired } from '../../models/model-licence.ts';
import { describeMicError } from '../../recording/microphone.ts';
import { dropUnsettled } from '../transcription-history.ts';
import { chooseModel } from './choose-model.ts';
import type { DictationState, Ending } from './dictation-state.ts';
import { failWith, Failure, type DictationIssue } from './failure.ts';
import { Handover, type OnResult } from './handover.ts';
import { Microphone } from './microphone.ts';
import { floatToInt16, tagFrame } from './pcm.ts';
import { SoundAtRisk } from './sound-at-risk.ts';
import { SteadyLine } from './steady-line.ts';
import { type Left, settle, soundOf, Unheard } from './unheard.ts';
import { Words } from './words.ts';

const IDLE = { stage: 'idle', text: '', settled: 0 } as const;
/** A page that ends unforeseen costs no more than was said in that time. */
const GUARD_MS = 1000;

/** All that one dictation holds. The end of its life frees the microphone, the line and everything else. */
interface Run {
  life: AbortController;
  line: SteadyLine;
  microphone?: Microphone;
  /** Told at the end, when all that was said is safe. */
  isMicrophoneLost: boolean;
  words: Words;
  handover: Handover;
  /** What is listened to once more, and waits until this has brought its words. */
  taken: readonly Left[];
  /** Its own sound, in case that it never ends. */
  atRisk: SoundAtRisk;
  /** Whoever speaks may not be there any more at the end. */
  isLeft: boolean;
}

/** Writes down what somebody says while they say it: one dictation after the other. */
export class LiveDictation {
  readonly #store = createStore<DictationState>(() => IDLE);
  readonly #unheard: Unheard;
  #run: Run | undefined;
  #onResult: OnResult = () => undefined;

  /** Those that share it can each listen once more to what the others have left. */
  constructor(unheard = new Unheard()) {
    this.#unheard = unheard;
  }

  readonly getSnapshot = this.#store.getState;
  readonly subscribe = (listener: () => void): (() => void) => this.#store.subscribe(listener);
  /** How loud it is now, from 0 to 1. */
  readonly getLevel = (): number => this.#run?.microphone?.level ?? 0;

  /**
   * `onResult` gets each utterance as it settles. When it can't keep one, the dictation goes on, and ends with the issue
   * "storage".
   */
  async start(onResult: OnResult, deviceId = ''): Promise<void> {
    if (this.#run) return;
    this.#unheard.giveUpVain();
    const aec = getAecEnabled();
    const run = this.#begin(onResult, new Words(IDLE));
    const { signal } = run.life;
    this.#store.setState({ ...IDLE, stage: 'starting' }, true);
    try {
      // People speak as soon as they have pressed the key: what they say waits until the backend was asked.
      const listening = this.#listen(run, deviceId, aec).catch(failWith('microphone'));
      listening.catch(() => {});
      // A page over plain http never gets the microphone, whatever else is in order or could be set right.
      if (!isSecureContext) await listening;
      const model = await chooseModel(signal);
      // The backend loads its model meanwhile.
      await Promise.all([listening, run.line.open({ model, aec })]);
      // They may have finished speaking before that.
      if (this.getSnapshot().stage === 'starting') this.#publish({ stage: 'recording', paused: false });
    } catch (error) {
      if (!signal.aborted) this.#fail(error);
    }
  }

  /** Has the backend listen once more to what didn't become words. They follow those that are there. */
  async retry(onResult: OnResult = this.#onResult): Promise<void> {
    if (this.#run || this.#unheard.isEmpty) return;
    const { text, settled } = this.getSnapshot();
    const run = this.#begin(onResult, new Words({ text, settled }), this.#unheard.take());
    this.#store.setState({ text, settled, stage: 'transcribing' }, true);
    try {
      for (const sound of await soundOf(run.taken)) run.line.send(sound);
      run.line.end();
      const model = await chooseModel(run.life.signal);
      await run.line.open({ model, aec: false });
    } catch (error) {
      if (!run.life.signal.aborted) this.#fail(error);
    }
  }

  /** Ends the recording. The last words come a moment later, with the stage "done". */
  async stop(): Promise<void> {
    const run = this.#run;
    if (!run || this.getSnapshot().stage === 'transcribing') return;
    this.#publish({ stage: 'transcribing', paused: undefined });
    await run.microphone?.finish();
    run.line.end();
  }

  pause(): void {
    const { stage, paused } = this.getSnapshot();
    if (stage !== 'recording') return;
    this.#run!.microphone!.paused = !paused;
    this.#publish({ paused: !paused });
  }

  /** Drops what is being said. Once nothing is, drops what it offers to listen to once more. */
  cancel(): void {
    const run = this.#run;
    if (run) {
      this.#unheard.putBack(run.taken);
      const { draft } = run.handover;
      if (run.taken.length === 0 && draft !== undefined) dropUnsettled(draft);
    } else if (this.getSnapshot().retryable) this.#unheard.drop();
    this.#release();
    this.#store.setState(IDLE, true);
  }

  /** Another dictation that shares what is unheard has failed after this one was done, or before this one began. */
  admitUnheard(since: 'idle' | 'done' = 'done'): void {
    if (this.getSnapshot().stage !== since || this.#unheard.isEmpty) return;
    this.#store.setState({ stage: 'error', issue: 'missed', retryable: true });
  }

  /** For whoever may not be there any more when the last words come. */
  leaveUnsettled(): void {
    const run = this.#run;
    if (!run) return;
    run.isLeft = true;
    run.handover.leave(run.words.unsettled);
    this.#guard(run);
  }

  #begin(onResult: OnResult, words: Words, taken: readonly Left[] = []): Run {
    this.#onResult = onResult;
    const life = new AbortController();
    const { signal } = life;
    const line = new SteadyLine({
      signal,
      onMessage: (data) => this.#take(run, data),
      onBroken: (reconnecting) => {
        if (reconnecting) words.beginAnew();
        this.#publish({ reconnecting });
      },
      onFailure: (error) => this.#fail(error),
    });
    const atRisk = new SoundAtRisk(signal);
    const handover = new Handover(onResult);
    const run: Run = { life, line, words, handover, taken, atRisk, isMicrophoneLost: false, isLeft: false };
    this.#run = run;
    signal.addEventListener('abort', beginAppActivity('dictation'));
    const guard = setInterval(() => this.#guard(run), GUARD_MS);
    signal.addEventListener('abort', () => {
      clearInterval(guard);
      atRisk.keep([]);
    });
    return run;
  }

  /** Whatever ends the page, the words that show are in the history by then, and their sound is on the disk. */
  #guard({ taken, words, handover, line, atRisk, isLeft }: Run): void {
    // What is listened to once more is there already.
    if (taken.length > 0) return;
    handover.follow(words.unsettled);
    atRisk.keep(words.isPartial || isLeft ? line.tape.wordless : line.tape.missed, handover.draft);
  }

  #publish(change: Partial<DictationState>): void {
    // After the end of a run there is nothing more to say about it.
    if (this.#run) this.#store.setState(change);
  }

  #release(): void {
    this.#run?.life.abort();
    this.#run = undefined;
  }

  async #listen(run: Run, deviceId: string, aec: boolean): Promise<void> {
    const { life, line } = run;
    run.microphone = new Microphone({
      signal: life.signal,
      onSound: (frame) => line.send(floatToInt16(frame).buffer),
      // What it has heard still becomes text.
      onLost: () => {
        run.isMicrophoneLost = true;
        void this.stop();
      },
    });
    if (aec) {
      const sendPlayback = (frame: Float32Array) => line.sendOnce(tagFrame(floatToInt16(frame), FRAME_KIND.playback));
      life.signal.addEventListener('abort', subscribeFarEnd(sendPlayback));
    }
    await run.microphone.open(deviceId);
  }

  #take(run: Run, data: unknown): void {
    try {
      this.#read(run, JSON.parse(data as string) as DictationMessage);
    } catch (error) {
      this.#fail(new Failure('transcription', error));
    }
  }

  #read(run: Run, message: DictationMessage): void {
    const { type, stage, final_kind, model_silent, rough, damaged_model, start = 0, end = 0 } = message;
    const { words, line } = run;
    const text = message.refined_text || message.text || '';
    if (type === 'error' && announceModelLicenceRequired(message)) return this.#fail(new Failure('terms'));
    if (rough) this.#publish({ rough });
    if (damaged_model) this.#publish({ damagedModel: damaged_model });
    const inVain = model_silent === true && !text.trim();
    if (type === 'error' || inVain) {
      const issue = type === 'final' && words.shown.text ? 'missed' : 'transcription';
      return this.#fail(new Failure(run.isMicrophoneLost ? 'microphone' : issue), inVain);
    }
    if (type === 'missed') {
      line.tape.miss(start, end);
      words.miss();
    }
    if (type === 'status') this.#publish({ modelStage: stage === 'ready' ? undefined : stage });
    if (type === 'partial' && text.trim()) {
      words.guess(text);
      this.#publish(words.shown);
    }
    if (type !== 'final') return;
    const kind = final_kind ? classifySherpaFinal({ final_kind, text }) : 'summary';
    if (kind === 'utterance') {
      words.settle(text);
      line.settle(message.segments?.at(-1)?.end);
      this.#publish(words.shown);
      run.handover.settle(message);
      this.#guard(run);
    } else if (kind !== 'ignore') this.#finish(run, message, text);
  }

  #finish(run: Run, message: DictationMessage, summary: string): void {
    const { words, handover, line } = run;
    const { isFresh } = words;
    const tail = words.finish(summary);
    const { refined_text: _, ...others } = message;
    if (tail) handover.settle(isFresh ? message : { ...others, text: tail, segments: [] });
    if (words.isPartial) {
      line.tape.missRest();
      words.miss();
    }
    handover.leave(words.unsettled);
    this.#leaveUnheard(run, line.tape.missed, true);
    const retryable = !this.#unheard.isEmpty;
    let issue: DictationIssue | undefined = message.model_silent || retryable ? 'missed' : undefined;
    if (run.isMicrophoneLost) issue = 'microphone';
    if (handover.isFull) issue = 'storage';
    this.#end(run, issue ? { stage: 'error', issue, retryable } : { stage: 'done' });
  }

  /** `inVain`: the model has listened to all of it, and understood nothing. */
  #fail(error: unknown, inVain = false): void {
    const run = this.#run;
    if (!run) return;
    const { issue: failure, cause } = error instanceof Failure ? error : new Failure('connection', error);
    run.handover.leave(run.words.unsettled);
    // The text that shows is the only one: whoever puts it away must know.
    const issue = run.handover.isFull ? 'storage' : failure;
    const microphoneIssue = issue === 'microphone' && cause ? describeMicError(cause) : undefined;
    const microphoneFault = microphoneIssue && (cause as Error).name;
    // Without a model, or with dictation switched off, another try would end in the same way.
    const canRetry = issue !== 'model' && issue !== 'off';
    this.#leaveUnheard(run, canRetry ? run.line.tape.wordless : [], inVain);
    const retryable = canRetry && !this.#unheard.isEmpty;
    this.#end(run, { stage: 'error', issue, retryable, microphoneIssue, microphoneFault });
  }

  /** What still needs words waits for them; what this had taken up has them, or goes on waiting. */
  #leaveUnheard({ taken, words, handover }: Run, sound: readonly ArrayBuffer[], isHeard: boolean): void {
    const { draft, hasSettled } = handover;
    const inVain = isHeard && !words.unsettled;
    if (taken.length > 0 && !hasSettled) return this.#unheard.putBack(taken, inVain);
    this.#unheard.add(sound, { draft, inVain });
    settle(taken, draft);
  }

  /** The text shown so far stays. */
  #end({ words }: Run, end: Ending): void {
    const { rough, damagedModel } = this.getSnapshot();
    this.#release();
    this.#store.setState({ ...words.shown, rough, damagedModel, ...end }, true);
  }
}
