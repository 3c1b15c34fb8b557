import { createStore } from 'zustand/vanilla';
import {
  classifySherpaFinal,
  joinDictationText,
  sherpaSummaryTail,
  trimBlanks,
} from '#shared/utils/capture-protocol.ts';
import { type DictationMessage, FRAME_KIND } from '#shared/wire/talks.ts';
import type { TranscriptionResult } from '#shared/wire/transcripts.ts';
import { getAecEnabled } from '../../audio/echo-cancellation.ts';
import { subscribeFarEnd } from '../../audio/far-end.ts';
import { beginAppActivity } from '../../backend/activities.ts';
import { announceModelLicenceRequired } from '../../model-licence.ts';
import { describeMicError } from '../../recording/microphone.ts';
import { chooseModel } from './choose-model.ts';
import { failWith, Failure, type DictationIssue } from './failure.ts';
import { Microphone } from './microphone.ts';
import { floatToInt16, tagFrame } from './pcm.ts';
import { SteadyLine } from './steady-line.ts';
import { Unheard } from './unheard.ts';

export interface DictationState {
  stage: 'idle' | 'starting' | 'recording' | 'transcribing' | 'done' | 'error';
  text: string;
  /** So much of the text stands for good; what follows may still change. */
  settled: number;
  paused: boolean;
  /** On "error". */
  issue?: DictationIssue | undefined;
  /** On "error": sound that didn't become words is kept, and can be listened to once more. */
  retryable?: boolean;
  /** Without a model for it, the words are a draft. */
  rough?: boolean;
  /** The model that was chosen, where another one has to listen in its place. */
  damagedModel?: string | undefined;
  /** Why the microphone could not be opened, and what to do. */
  microphoneIssue?: string | undefined;
  /** What the backend's model is doing while it isn't ready. */
  modelStage?: string | undefined;
  /** The connection broke. What is said meanwhile is kept, and sent once there is another one. */
  reconnecting?: boolean;
}

/** What the backend has understood of an utterance, or of what was left at the end. */
export type DictationResult = TranscriptionResult & Pick<DictationMessage, 'final_kind'>;

/** "unsettled" are words that a failure has overtaken. Another try may bring them again, whole. */
type OnResult = (result: DictationResult, state?: 'unsettled') => void;

const IDLE: DictationState = { stage: 'idle', text: '', settled: 0, paused: false };

/** All that one dictation holds. The end of its life frees the microphone, the line and everything else. */
interface Run {
  life: AbortController;
  /** What the page plays is sent, too, to be taken out of what the microphone hears. */
  aec: boolean;
  line: SteadyLine;
  microphone?: Microphone;
  /** Nothing more is said. */
  heardAll: boolean;
  committed: string[];
  /** What had settled before the connection broke: the next one begins with an empty text. */
  earlier: string[];
  /** Sound that the backend could make no words of. */
  missed: ArrayBuffer[];
  /** That is all of it. */
  inVain: boolean;
  rough: boolean;
  damagedModel?: string | undefined;
  /** Told at the end, when all that was said is safe. */
  trouble?: DictationIssue;
  startedAt: number;
  /** The last words are waited for until then. */
  deadline?: ReturnType<typeof setTimeout>;
}

/** Writes down what somebody says while they say it: one dictation after the other. */
export class LiveDictation {
  readonly #store = createStore<DictationState>(() => IDLE);
  readonly #unheard: Unheard;
  #run: Run | undefined;
  #onResult: OnResult = () => {};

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
    this.#onResult = onResult;
    this.#unheard.giveUpVain();
    const run = this.#begin(getAecEnabled());
    const { signal } = run.life;
    this.#store.setState({ ...IDLE, stage: 'starting' }, true);
    try {
      // People speak as soon as they have pressed the key: what they say waits until the backend was asked.
      const listening = this.#listen(run, deviceId).catch(failWith('microphone'));
      listening.catch(() => {});
      const model = await chooseModel(signal);
      // The backend loads its model meanwhile.
      await Promise.all([listening, run.line.open({ model, aec: run.aec })]);
      // They may have finished speaking before that.
      if (this.getSnapshot().stage === 'starting') this.#publish({ stage: 'recording' });
      this.#awaitLastWords(run);
    } catch (error) {
      if (!signal.aborted) this.#fail(error);
    }
  }

  /** Has the backend listen once more to what didn't become words. They follow those that are there. */
  async retry(): Promise<void> {
    if (this.#run || this.#unheard.isEmpty) return;
    const { text, settled } = this.getSnapshot();
    const run = this.#begin(false);
    run.earlier.push(text.slice(0, settled));
    run.heardAll = true;
    for (const sound of this.#unheard.take()) run.line.send(sound);
    run.line.end();
    this.#store.setState({ ...IDLE, stage: 'transcribing', text: text.slice(0, settled), settled }, true);
    try {
      const model = await chooseModel(run.life.signal);
      await run.line.open({ model, aec: run.aec });
      this.#awaitLastWords(run);
    } catch (error) {
      if (!run.life.signal.aborted) this.#fail(error);
    }
  }

  /** Ends the recording. The last words come a moment later, with the stage "done". */
  async stop(): Promise<void> {
    const run = this.#run;
    if (!run || this.getSnapshot().stage === 'transcribing') return;
    this.#publish({ stage: 'transcribing', paused: false });
    await run.microphone?.finish();
    run.heardAll = true;
    run.line.end();
    this.#awaitLastWords(run);
  }

  pause(): void {
    const { stage, paused } = this.getSnapshot();
    if (stage !== 'recording') return;
    this.#run!.microphone!.paused = !paused;
    this.#publish({ paused: !paused });
  }

  /** Drops what is being said. Once nothing is, drops what could still be listened to once more. */
  cancel(): void {
    if (!this.#run) this.#unheard.take();
    this.#release();
    this.#store.setState(IDLE, true);
  }

  /** Another dictation that shares what is unheard has failed after this one was done. */
  admitUnheard(): void {
    if (this.getSnapshot().stage !== 'done' || this.#unheard.isEmpty) return;
    this.#store.setState({ stage: 'error', issue: 'missed', retryable: true });
  }

  /** For whoever may not be there any more when the last words come. */
  handOverUnsettled(): void {
    const { text: shown, settled } = this.getSnapshot();
    const text = shown.slice(settled).trim();
    try {
      if (text) this.#onResult({ text }, 'unsettled');
    } catch {
      if (this.#run) this.#run.trouble = 'storage';
    }
  }

  #begin(aec: boolean): Run {
    const life = new AbortController();
    const { signal } = life;
    const run: Run = {
      life,
      aec,
      line: new SteadyLine({
        signal,
        onMessage: (data) => this.#take(run, data),
        onBroken: (reconnecting) => {
          if (reconnecting) run.earlier.push(...run.committed.splice(0));
          this.#publish({ reconnecting });
          this.#awaitLastWords(run);
        },
        onFailure: (error) => this.#fail(error),
      }),
      heardAll: false,
      committed: [],
      earlier: [],
      missed: [],
      inVain: false,
      rough: false,
      startedAt: performance.now(),
    };
    this.#run = run;
    signal.addEventListener('abort', beginAppActivity('dictation'));
    signal.addEventListener('abort', () => clearTimeout(run.deadline));
    return run;
  }

  /** While there is no connection, nobody can answer: the line itself gives up in time, and names the cause. */
  #awaitLastWords(run: Run): void {
    clearTimeout(run.deadline);
    if (!run.heardAll || run.life.signal.aborted || !run.line.isOpen) return;
    const elapsed = performance.now() - run.startedAt;
    const patience = Math.min(120_000, Math.max(15_000, elapsed + 10_000));
    run.deadline = setTimeout(() => this.#fail(new Failure('transcription')), patience);
  }

  #publish(change: Partial<DictationState>): void {
    // After the end of a run there is nothing more to say about it.
    if (this.#run) this.#store.setState(change);
  }

  #release(): void {
    this.#run?.life.abort();
    this.#run = undefined;
  }

  /** The text shown so far stays. */
  #fail(error: unknown): void {
    const { issue: failure, cause } = error instanceof Failure ? error : new Failure('connection', error);
    const { text, settled } = this.getSnapshot();
    this.handOverUnsettled();
    // The text that shows is the only one: whoever puts it away must know.
    const issue = this.#run?.trouble === 'storage' ? 'storage' : failure;
    const microphoneIssue = issue === 'microphone' && cause ? describeMicError(cause) : undefined;
    // Without a model, or with dictation switched off, another try would end in the same way.
    const canRetry = issue !== 'model' && issue !== 'off';
    const { rough, damagedModel } = this.#run ?? {};
    if (this.#run && canRetry) {
      const { missed, line, inVain } = this.#run;
      // What was missed may not have settled either.
      this.#unheard.add(new Set([...missed, ...line.unsettled]), inVain);
    }
    const retryable = canRetry && !this.#unheard.isEmpty;
    const end = { stage: 'error', issue, retryable, rough, damagedModel, microphoneIssue } as const;
    this.#release();
    this.#store.setState({ ...IDLE, ...end, text, settled }, true);
  }

  async #listen(run: Run, deviceId: string): Promise<void> {
    const { signal } = run.life;
    run.microphone = new Microphone({
      signal,
      onSound: (frame) => run.line.send(floatToInt16(frame).buffer),
      // What it has heard still becomes text.
      onLost: () => {
        run.trouble = 'microphone';
        void this.stop();
      },
    });
    if (run.aec) {
      const sendPlayback = (frame: Float32Array) => {
        if (!run.heardAll) run.line.sendOnce(tagFrame(floatToInt16(frame), FRAME_KIND.playback));
      };
      signal.addEventListener('abort', subscribeFarEnd(sendPlayback));
    }
    await run.microphone.open(deviceId);
  }

  #take(run: Run, data: unknown): void {
    try {
      this.#read(run, JSON.parse(data as string) as DictationMessage);
    } catch (error) {
      this.#fail(error instanceof Failure ? error : new Failure('transcription', error));
    }
  }

  #read(run: Run, message: DictationMessage): void {
    const { type, stage, final_kind, model_silent, rough, damaged_model, start = 0, end = 0 } = message;
    const text = message.refined_text || message.text || '';
    if (type === 'error' && announceModelLicenceRequired(message)) throw new Failure('terms');
    run.inVain = model_silent === true && !text.trim();
    run.rough ||= rough === true;
    run.damagedModel = damaged_model ?? run.damagedModel;
    if (type === 'error' || run.inVain) {
      const isPart = type === 'final' && this.getSnapshot().settled > 0;
      throw new Failure(run.trouble ?? (isPart ? 'missed' : 'transcription'));
    }
    if (type === 'missed') run.missed.push(...run.line.between(start, end));
    if (type === 'status') this.#publish({ modelStage: stage === 'ready' ? undefined : stage });
    if (type === 'partial') this.#show(run, text);
    if (type !== 'final') return;
    const kind = final_kind ? classifySherpaFinal({ final_kind, text }) : 'summary';
    if (kind === 'utterance') {
      run.committed.push(trimBlanks(text));
      run.line.settle(message.segments?.at(-1)?.end);
      this.#show(run);
      this.#handOver(run, message);
    } else if (kind !== 'ignore') this.#finish(run, message, text);
  }

  #show(run: Run, unsettled = ''): void {
    const done = [...run.earlier, ...run.committed];
    this.#publish({
      text: joinDictationText([...done, unsettled]),
      settled: joinDictationText(done).length,
      rough: run.rough,
      damagedModel: run.damagedModel,
    });
  }

  #handOver(run: Run, result: DictationResult): void {
    try {
      this.#onResult(result);
    } catch {
      run.trouble = 'storage';
    }
  }

  #finish(run: Run, { refined_text, ...message }: DictationMessage, summary: string): void {
    const tail = sherpaSummaryTail(summary, run.committed);
    if (tail && run.committed.length > 0) this.#handOver(run, { ...message, text: tail, segments: [] });
    else if (tail) this.#handOver(run, { ...message, ...(refined_text && { refined_text }) });
    this.#unheard.add(run.missed, true);
    const isMissing = !this.#unheard.isEmpty;
    if (message.model_silent || isMissing) run.trouble ??= 'missed';
    const text = joinDictationText([...run.earlier, summary.trim() ? summary : joinDictationText(run.committed)]);
    this.#release();
    const end = run.trouble
      ? ({ stage: 'error', issue: run.trouble, retryable: isMissing } as const)
      : ({ stage: 'done' } as const);
    const { rough, damagedModel } = run;
    this.#store.setState({ ...IDLE, ...end, rough, damagedModel, text, settled: text.length }, true);
  }
}
