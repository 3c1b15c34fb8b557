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
import { announceModelLicenceRequired } from '../../models/model-licence.ts';
import { describeMicError } from '../../recording/microphone.ts';
import { dropUnsettled } from '../transcription-history.ts';
import { chooseModel } from './choose-model.ts';
import { failWith, Failure, type DictationIssue } from './failure.ts';
import { Microphone } from './microphone.ts';
import { floatToInt16, tagFrame } from './pcm.ts';
import { SoundAtRisk } from './sound-at-risk.ts';
import { SteadyLine } from './steady-line.ts';
import { type Left, settle, soundOf, Unheard } from './unheard.ts';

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

/**
 * "unsettled" are words that showed, and that no others have taken the place of. Another try may bring them again, whole.
 * Gives the history's entry that they stand in, where there is one.
 */
type OnResult = (result: DictationResult, state?: 'unsettled') => number | undefined | void;

const IDLE: DictationState = { stage: 'idle', text: '', settled: 0, paused: false };
/** A page that ends unforeseen costs no more than was said in that time. */
const GUARD_MS = 1000;
/** Writing a long history may take at most one part in so many of the time. */
const HISTORY_SHARE = 20;
const MISSED = { stage: 'error', issue: 'missed', retryable: true } as const;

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
  /** What shows of who is still speaking. Only other words take its place. */
  partial: string;
  /** Sound that the backend could make no words of, with those that showed until then. */
  missed: { sound: ArrayBuffer[]; words: string }[];
  /** That is all of it. */
  inVain: boolean;
  /** Something has settled. */
  understood: boolean;
  /** What is listened to once more, and waits until this has brought its words. */
  taken: readonly Left[];
  /** Its own sound, in case that it never ends. */
  atRisk: SoundAtRisk;
  /** Whoever speaks may not be there any more at the end. */
  isLeft: boolean;
  /** The history's entry with the unsettled words. */
  draft?: number | undefined;
  /** Those that stand there now. */
  drafted: string;
  /** While somebody speaks, others wait until then. */
  nextDraftAt: number;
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
    this.#onResult = onResult;
    this.#unheard.giveUpVain();
    const run = this.#begin(getAecEnabled());
    const { signal } = run.life;
    this.#store.setState({ ...IDLE, stage: 'starting' }, true);
    try {
      // People speak as soon as they have pressed the key: what they say waits until the backend was asked.
      const listening = this.#listen(run, deviceId).catch(failWith('microphone'));
      listening.catch(() => {});
      // A page over plain http never gets the microphone, whatever else is in order or could be set right.
      if (!isSecureContext) await listening;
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
  async retry(onResult: OnResult = this.#onResult): Promise<void> {
    if (this.#run || this.#unheard.isEmpty) return;
    this.#onResult = onResult;
    const { text, settled } = this.getSnapshot();
    const run = this.#begin(false);
    run.earlier.push(text.slice(0, settled));
    run.partial = text.slice(settled);
    run.heardAll = true;
    run.taken = this.#unheard.take();
    this.#store.setState({ ...IDLE, stage: 'transcribing', text, settled }, true);
    try {
      for (const sound of await soundOf(run.taken)) run.line.send(sound);
      run.line.end();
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

  /** Drops what is being said. Once nothing is, drops what it offers to listen to once more. */
  cancel(): void {
    const run = this.#run;
    if (run) {
      this.#unheard.putBack(run.taken);
      if (run.taken.length === 0 && run.draft !== undefined) dropUnsettled(run.draft);
    } else if (this.getSnapshot().retryable) this.#unheard.drop();
    this.#release();
    this.#store.setState(IDLE, true);
  }

  /** Another dictation that shares what is unheard has failed after this one was done, or before this one began. */
  admitUnheard(since: 'idle' | 'done' = 'done'): void {
    if (this.getSnapshot().stage === since && !this.#unheard.isEmpty) this.#store.setState(MISSED);
  }

  /** For whoever may not be there any more when the last words come. */
  leaveUnsettled(): void {
    const run = this.#run;
    if (!run) return;
    run.isLeft = true;
    this.#handOverUnsettled(run);
    this.#guard(run);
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
      partial: '',
      missed: [],
      inVain: false,
      understood: false,
      taken: [],
      atRisk: new SoundAtRisk(signal),
      isLeft: false,
      drafted: '',
      nextDraftAt: 0,
      rough: false,
      startedAt: performance.now(),
    };
    this.#run = run;
    signal.addEventListener('abort', beginAppActivity('dictation'));
    const guard = setInterval(() => this.#guard(run), GUARD_MS);
    signal.addEventListener('abort', () => {
      clearTimeout(run.deadline);
      clearInterval(guard);
      run.atRisk.keep([]);
    });
    return run;
  }

  /** Whatever ends the page, the words that show are in the history by then, and their sound is on the disk. */
  #guard(run: Run): void {
    // What is listened to once more is there already.
    if (run.taken.length > 0) return;
    const now = performance.now();
    if (unsettledWords(run) !== run.drafted && now >= run.nextDraftAt) {
      try {
        this.#draftUnsettled(run);
      } catch {
        // Tried again soon. What is missing at the end is told then.
      }
      run.nextDraftAt = now + HISTORY_SHARE * (performance.now() - now);
    }
    const isShown = run.partial !== '' || run.isLeft;
    run.atRisk.keep([...(isShown ? unsettledSound(run) : missedSound(run))], run.draft);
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

  #draftUnsettled(run: Run): void {
    const text = unsettledWords(run);
    if (text) run.draft = this.#onResult({ text }, 'unsettled') ?? undefined;
    run.drafted = text;
  }

  #handOverUnsettled(run: Run): void {
    try {
      this.#draftUnsettled(run);
    } catch {
      run.trouble = 'storage';
    }
  }

  /** The text shown so far stays. */
  #fail(error: unknown): void {
    const run = this.#run;
    if (!run) return;
    const { issue: failure, cause } = error instanceof Failure ? error : new Failure('connection', error);
    const { text, settled } = this.getSnapshot();
    this.#handOverUnsettled(run);
    // The text that shows is the only one: whoever puts it away must know.
    const issue = run.trouble === 'storage' ? 'storage' : failure;
    const microphoneIssue = issue === 'microphone' && cause ? describeMicError(cause) : undefined;
    // Without a model, or with dictation switched off, another try would end in the same way.
    const canRetry = issue !== 'model' && issue !== 'off';
    const { rough, damagedModel } = run;
    this.#leaveUnheard(run, canRetry ? unsettledSound(run) : []);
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
      const isPart = type === 'final' && this.getSnapshot().text !== '';
      throw new Failure(run.trouble ?? (isPart ? 'missed' : 'transcription'));
    }
    if (type === 'missed') miss(run, run.line.between(start, end));
    if (type === 'status') this.#publish({ modelStage: stage === 'ready' ? undefined : stage });
    if (type === 'partial' && text.trim()) {
      run.partial = text;
      this.#show(run);
    }
    if (type !== 'final') return;
    const kind = final_kind ? classifySherpaFinal({ final_kind, text }) : 'summary';
    if (kind === 'utterance') {
      run.committed.push(trimBlanks(text));
      run.partial = '';
      run.understood = true;
      run.line.settle(message.segments?.at(-1)?.end);
      this.#show(run);
      this.#handOver(run, message);
      this.#guard(run);
    } else if (kind !== 'ignore') this.#finish(run, message, text);
  }

  /** What still needs words waits for them; what this had taken up has them, or goes on waiting. */
  #leaveUnheard(run: Run, sound: Iterable<ArrayBuffer>): void {
    const inVain = run.inVain && !unsettledWords(run);
    if (run.taken.length > 0 && !run.understood) return this.#unheard.putBack(run.taken, inVain);
    this.#unheard.add(sound, { draft: run.draft, inVain });
    settle(run.taken, run.draft);
  }

  #show(run: Run): void {
    const done = [...run.earlier, ...run.committed];
    this.#publish({
      text: joinDictationText([...done, unsettledWords(run)]),
      settled: joinDictationText(done).length,
      rough: run.rough,
      damagedModel: run.damagedModel,
    });
  }

  #handOver(run: Run, result: DictationResult): void {
    try {
      this.#onResult(result);
      // It has taken their place.
      run.drafted = '';
    } catch {
      run.trouble = 'storage';
    }
  }

  #finish(run: Run, { refined_text, ...message }: DictationMessage, summary: string): void {
    const tail = sherpaSummaryTail(summary, run.committed);
    if (tail && run.committed.length > 0) this.#handOver(run, { ...message, text: tail, segments: [] });
    else if (tail) this.#handOver(run, { ...message, ...(refined_text && { refined_text }) });
    run.understood ||= tail !== '';
    if (run.partial && !tail) miss(run, run.line.unsettled);
    run.partial = '';
    run.inVain = true;
    this.#handOverUnsettled(run);
    this.#leaveUnheard(run, missedSound(run));
    const isMissing = !this.#unheard.isEmpty;
    if (message.model_silent || isMissing) run.trouble ??= 'missed';
    const done = joinDictationText([...run.earlier, summary.trim() ? summary : joinDictationText(run.committed)]);
    const text = joinDictationText([done, unsettledWords(run)]);
    this.#release();
    const end = run.trouble
      ? ({ stage: 'error', issue: run.trouble, retryable: isMissing } as const)
      : ({ stage: 'done' } as const);
    const { rough, damagedModel } = run;
    this.#store.setState({ ...IDLE, ...end, rough, damagedModel, text, settled: done.length }, true);
  }
}

/** The backend has given up on this sound. Its words stay as they showed. */
function miss(run: Run, sound: ArrayBuffer[]): void {
  run.missed.push({ sound, words: run.partial });
  run.partial = '';
}

const unsettledWords = ({ missed, partial }: Run) => joinDictationText([...missed.map(({ words }) => words), partial]);

const missedSound = ({ missed }: Run) => missed.flatMap(({ sound }) => sound);

/** What was missed may not have settled either. */
const unsettledSound = (run: Run) => new Set([...missedSound(run), ...run.line.unsettled]);
