import { createStore } from 'zustand/vanilla';
import {
  classifySherpaFinal,
  joinDictationText,
  sherpaSummaryTail,
  trimBlanks,
} from '#shared/utils/capture-protocol.ts';
import { abortableDelay } from '../../abortable-delay.ts';
import { apiJson } from '../../api/client.ts';
import { getAecEnabled } from '../../audio/echo-cancellation.ts';
import { subscribeFarEnd } from '../../audio/far-end.ts';
import { beginAppActivity } from '../../backend/activities.ts';
import { announceModelLicenceRequired } from '../../model-licence.ts';
import { levelOf } from '../../recording/input-level.ts';
import { startMicCapture } from '../../recording/mic-capture.ts';
import { buildAudioInputConstraints, describeMicError } from '../../recording/microphone.ts';
import type { DictationModels, DictationPrefs } from '../dictation-selection.ts';
import type { TranscriptionResult } from '../transcription-history.ts';
import { backendReachable } from './connect.ts';
import { floatToInt16, FRAME_KIND, tagFrame } from './pcm.ts';
import { SteadyLine } from './steady-line.ts';

/** "missed": some of it became text, and some didn't. */
export type DictationIssue = 'off' | 'model' | 'microphone' | 'connection' | 'transcription' | 'missed' | 'storage';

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
  /** Why the microphone could not be opened, and what to do. */
  microphoneIssue?: string | undefined;
  /** What the backend's model is doing while it isn't ready. */
  modelStage?: string | undefined;
  /** The connection broke. What is said meanwhile is kept, and sent once there is another one. */
  reconnecting?: boolean;
}

/** What the backend has understood of an utterance, or of what was left at the end. */
export interface DictationResult extends TranscriptionResult {
  final_kind?: 'utterance' | 'summary';
}

interface Message extends DictationResult {
  type: 'status' | 'error' | 'partial' | 'final' | 'missed';
  stage?: string;
  /** Where something was missed, in seconds of the connection. */
  start?: number;
  end?: number;
  /** There was speech, and the model could not make words of it. */
  model_silent?: boolean;
}

type OnResult = (result: DictationResult) => void;

const IDLE: DictationState = { stage: 'idle', text: '', settled: 0, paused: false };
const RUNNING: ReadonlySet<DictationState['stage']> = new Set(['starting', 'recording', 'transcribing']);

/** What has just been said is still on its way from the microphone when somebody presses stop. */
const TAIL_MS = 60;
/** Nobody says a word in less: after so long a silence there is none on its way. */
const SILENCE_S = 0.1;
/** A microphone that hands something over this rarely is late with what it hears. */
const LATE_MS = 60;
/** Silence is that much lower than the voice. */
const SILENCE = 0.05;

const RATE = 16_000;

class Failure extends Error {
  readonly issue: DictationIssue;

  constructor(issue: DictationIssue, cause?: unknown) {
    super(issue, { cause });
    this.issue = issue;
  }
}

const failWith = (issue: DictationIssue) => (cause: unknown) => {
  throw new Failure(issue, cause);
};

/** All that one dictation holds. The end of its life frees the microphone, the line and everything else. */
interface Run {
  life: AbortController;
  onResult: OnResult;
  /** What the page plays is sent, too, to be taken out of what the microphone hears. */
  aec: boolean;
  line: SteadyLine;
  stopMicrophone: () => Promise<void>;
  /** Nothing more is wanted from the microphone. */
  heardAll: boolean;
  loudest: number;
  /** Heard since the last word, in seconds of its sound: a busy machine hands it over late. */
  silence: number;
  /** When something was heard last. */
  heardAt: number;
  committed: string[];
  /** What had settled before the connection broke: the next one begins with an empty text. */
  earlier: string[];
  /** Sound that the backend could make no words of. */
  missed: ArrayBuffer[];
  /** Told at the end, when all that was said is safe. */
  trouble?: DictationIssue;
  startedAt: number;
  /** The last words are waited for until then. */
  deadline?: ReturnType<typeof setTimeout>;
}

/** Sound that is still to become words. */
interface Kept extends Pick<Run, 'onResult' | 'aec'> {
  sound: ArrayBuffer[];
}

async function chooseModel(signal: AbortSignal): Promise<string> {
  await backendReachable(signal);
  const [prefs, { engine_available, models }] = await Promise.all([
    apiJson<DictationPrefs>('/dictation/prefs', { signal }),
    apiJson<DictationModels>('/dictation/models', { signal }),
  ]);
  const isInstalled = models.some(({ id, installed }) => id === prefs.model_id && installed);
  if (!engine_available || !isInstalled) throw new Failure('model');
  if (!prefs.enabled) throw new Failure('off');
  return prefs.model_id;
}

/** What a browser takes away to please the ear costs a speech model words. */
const FOR_WORDS = { echoCancellation: false, noiseSuppression: false, autoGainControl: true };

async function openMicrophone(deviceId: string, signal: AbortSignal): Promise<MediaStream> {
  const { audio } = buildAudioInputConstraints(deviceId, 'mono');
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { ...(audio as object), ...FOR_WORDS } });
  const close = () => {
    for (const track of stream.getTracks()) track.stop();
  };
  if (signal.aborted) close();
  signal.addEventListener('abort', close);
  return stream;
}

/** Writes down what somebody says while they say it: one dictation after the other. */
export class LiveDictation {
  readonly #store = createStore<DictationState>(() => IDLE);
  #run: Run | undefined;
  #kept: Kept | undefined;
  #level = 0;

  readonly getSnapshot = this.#store.getState;
  readonly subscribe = (listener: () => void): (() => void) => this.#store.subscribe(listener);
  /** How loud it is now, from 0 to 1. */
  readonly getLevel = (): number => this.#level;

  /**
   * `onResult` gets each utterance as it settles. When it can't keep one, the dictation goes on, and ends with the issue
   * "storage".
   */
  async start(onResult: OnResult, deviceId = ''): Promise<void> {
    if (RUNNING.has(this.getSnapshot().stage)) return;
    const run = this.#begin({ onResult, aec: getAecEnabled() });
    const { signal } = run.life;
    this.#store.setState({ ...IDLE, stage: 'starting' }, true);
    try {
      // People speak as soon as they have pressed the key: what they say waits until the backend was asked.
      const listening = this.#listen(run, deviceId).catch(failWith('microphone'));
      listening.catch(() => {});
      const model = await chooseModel(signal);
      await listening;
      await run.line.open({ model, aec: run.aec });
      if (run.trouble) throw new Failure(run.trouble);
      this.#publish({ stage: 'recording' });
    } catch (error) {
      if (!signal.aborted) this.#fail(error);
    }
  }

  /** Has the backend listen once more to what didn't become words. They follow those that are there. */
  async retry(): Promise<void> {
    const kept = this.#kept;
    if (!kept) return;
    const { text, settled } = this.getSnapshot();
    const run = this.#begin(kept);
    run.earlier.push(text.slice(0, settled));
    run.heardAll = true;
    for (const sound of kept.sound) run.line.send(sound);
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
    const { stage, paused } = this.getSnapshot();
    if (!run || stage !== 'recording') return;
    const { signal } = run.life;
    this.#publish({ stage: 'transcribing' });
    const isSilent = run.silence > SILENCE_S && performance.now() - run.heardAt < LATE_MS;
    if (!paused && !isSilent) await abortableDelay(TAIL_MS, signal).catch(() => {});
    run.heardAll = true;
    if (signal.aborted) return;
    this.#publish({ paused: false });
    run.line.end();
    void run.stopMicrophone();
    this.#awaitLastWords(run);
  }

  pause(): void {
    const { stage, paused } = this.getSnapshot();
    if (stage === 'recording') this.#publish({ paused: !paused });
  }

  cancel(): void {
    this.#release();
    this.#kept = undefined;
    this.#store.setState(IDLE, true);
  }

  #begin({ onResult, aec }: Pick<Run, 'onResult' | 'aec'>): Run {
    const life = new AbortController();
    const { signal } = life;
    const run: Run = {
      life,
      onResult,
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
      stopMicrophone: async () => {},
      heardAll: false,
      loudest: 0,
      silence: 0,
      heardAt: 0,
      committed: [],
      earlier: [],
      missed: [],
      startedAt: performance.now(),
    };
    this.#run = run;
    this.#kept = undefined;
    signal.addEventListener('abort', beginAppActivity('dictation'));
    signal.addEventListener('abort', () => clearTimeout(run.deadline));
    return run;
  }

  /** While there is no connection, nobody can answer: the line itself gives up in time, and names the cause. */
  #awaitLastWords(run: Run): void {
    clearTimeout(run.deadline);
    if (!run.heardAll || run.life.signal.aborted || this.getSnapshot().reconnecting) return;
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
    this.#level = 0;
  }

  /** The text shown so far stays. */
  #fail(error: unknown): void {
    const { issue, cause } = error instanceof Failure ? error : new Failure('connection', error);
    const { text, settled } = this.getSnapshot();
    const microphoneIssue = issue === 'microphone' && cause ? describeMicError(cause) : undefined;
    const run = this.#run;
    const retryable = !['model', 'off'].includes(issue) && run !== undefined && this.#keep(run, run.line.unsettled);
    this.#release();
    this.#store.setState({ ...IDLE, stage: 'error', issue, retryable, microphoneIssue, text, settled }, true);
  }

  /** For another try. Tells whether there is anything. */
  #keep({ onResult, aec, missed }: Run, unsettled: readonly ArrayBuffer[] = []): boolean {
    // What was missed may not have settled either.
    const sound = [...new Set([...missed, ...unsettled])];
    this.#kept = sound.length > 0 ? { onResult, aec, sound } : undefined;
    return sound.length > 0;
  }

  async #listen(run: Run, deviceId: string): Promise<void> {
    const { signal } = run.life;
    const opening = openMicrophone(deviceId, signal);
    const hear = (frame: Float32Array) => {
      if (run.heardAll || signal.aborted || this.getSnapshot().paused) return;
      this.#level = levelOf(frame);
      run.loudest = Math.max(run.loudest, this.#level);
      run.silence = this.#level > run.loudest * SILENCE ? 0 : run.silence + frame.length / RATE;
      run.heardAt = performance.now();
      const pcm = floatToInt16(frame);
      run.line.send(run.aec ? tagFrame(pcm, FRAME_KIND.microphone) : pcm.buffer);
    };
    const stop = await startMicCapture(opening, hear, { sampleRate: RATE });
    const stream = await opening;
    run.stopMicrophone = async () => {
      for (const track of stream.getTracks()) track.stop();
      this.#level = 0;
      await stop();
    };
    signal.addEventListener('abort', () => void run.stopMicrophone());
    if (signal.aborted) await stop();
    // It was unplugged or taken away: what it has heard still becomes text.
    stream.getAudioTracks()[0]?.addEventListener('ended', () => {
      run.trouble = 'microphone';
      void this.stop();
    });
    if (!run.aec) return;
    const sendPlayback = (frame: Float32Array) => {
      if (!run.heardAll) run.line.sendOnce(tagFrame(floatToInt16(frame), FRAME_KIND.playback));
    };
    signal.addEventListener('abort', subscribeFarEnd(sendPlayback));
  }

  #take(run: Run, data: unknown): void {
    try {
      this.#read(run, JSON.parse(data as string) as Message);
    } catch (error) {
      this.#fail(error instanceof Failure ? error : new Failure('transcription', error));
    }
  }

  #read(run: Run, message: Message): void {
    const { type, stage, final_kind, model_silent, start = 0, end = 0 } = message;
    const text = message.refined_text || message.text || '';
    if (type === 'error') announceModelLicenceRequired(message);
    if (type === 'error' || (model_silent && !text.trim())) {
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
    this.#publish({ text: joinDictationText([...done, unsettled]), settled: joinDictationText(done).length });
  }

  #handOver(run: Run, result: DictationResult): void {
    try {
      run.onResult(result);
    } catch {
      run.trouble = 'storage';
    }
  }

  #finish(run: Run, { refined_text, ...message }: Message, summary: string): void {
    const tail = sherpaSummaryTail(summary, run.committed);
    if (tail && run.committed.length > 0) this.#handOver(run, { ...message, text: tail, segments: [] });
    else if (tail) this.#handOver(run, { ...message, ...(refined_text && { refined_text }) });
    if (message.model_silent || run.missed.length > 0) run.trouble ??= 'missed';
    const retryable = this.#keep(run);
    const text = joinDictationText([...run.earlier, summary.trim() ? summary : joinDictationText(run.committed)]);
    this.#release();
    const end = run.trouble
      ? ({ stage: 'error', issue: run.trouble, retryable } as const)
      : ({ stage: 'done' } as const);
    this.#store.setState({ ...IDLE, ...end, text, settled: text.length }, true);
  }
}
