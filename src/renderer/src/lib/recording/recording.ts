import { createStore } from 'zustand/vanilla';
import { tr } from '../../i18n/index.ts';
import { announce } from '../announce.ts';
import { beginAppActivity } from '../backend/activities.ts';
import { runRendererTask } from '../diagnostics/error-recovery.ts';
import { toast } from '../toast.ts';
import { setRecordingBusy } from '../voices/reference-clip.ts';
import { cleanAudio } from './clean-audio.ts';
import { startInputLevelMonitor } from './input-level.ts';
import { keepSound, type RecordingPlace } from './kept-sound.ts';
import { extensionForMime, startSupportedMediaRecorder } from './media-recorder.ts';
import {
  type AudioInput,
  buildAudioInputConstraints,
  type ChannelMode,
  describeMicError,
  forgetAudioInputs,
  listAudioInputs,
} from './microphone.ts';

/** A smaller file is a click: its frame alone takes a few hundred bytes. */
const MIN_RECORDING_BYTES = 1000;
const TIMER_TICK_MS = 100;
const LEVEL_THROTTLE_MS = 50;
const ERROR_SHOWN_MS = 6000;
/** In no room is it as quiet as that: the microphone is off, or the wrong one. */
const DEAF_LEVEL = 0.003;
const DEAF_AFTER_S = 5;
const HAND_OVER = 'Hand over a recording';

export interface RecordingState {
  /** The microphone is being opened. */
  isStarting: boolean;
  isRecording: boolean;
  /** The finished recording is being freed of noise. */
  isCleaning: boolean;
  /** Since the recording began, to a tenth. */
  seconds: number;
  inputs: readonly AudioInput[];
  /** Empty: the system's choice. */
  selectedInputId: string;
  channelMode: ChannelMode;
  /** Of the sound that comes in, from 0 to 1. */
  level: number;
}

/** What was found last, so that the next place to record has it at once. */
let knownInputs: readonly AudioInput[] = [];
const sameInputs = (some: readonly AudioInput[], others: readonly AudioInput[]) =>
  some.length === others.length &&
  some.every(({ deviceId, label }, at) => others[at]!.deviceId === deviceId && others[at]!.label === label);

/**
 * What became of a recording, when whoever got it doesn't just have it. "told": they have said it themselves, as when
 * it is refused. "undecided": nobody has it safe yet, and it goes on waiting at its place. "failed": so it does, and why
 * has been said.
 */
export type Reception = 'told' | 'undecided' | 'failed';
export type Receiver = (file: File) => Promise<Reception | undefined> | void;

const isBusy = ({ isStarting, isRecording, isCleaning }: RecordingState) => isStarting || isRecording || isCleaning;

/**
 * Records by microphone, for as long as it is open. `trackReference`: no take is made meanwhile. A recording waits at its
 * place until somebody has it safe or discards it, also when it is cut off.
 */
export function createRecording(trackReference: boolean, place: RecordingPlace) {
  const kept = keepSound(place);
  const store = createStore<RecordingState>(() => ({
    isStarting: false,
    isRecording: false,
    isCleaning: false,
    seconds: 0,
    inputs: knownInputs,
    selectedInputId: '',
    channelMode: 'auto',
    level: 0,
  }));
  /** One for each time that it is open; aborted with it. */
  let life = new AbortController();
  let recorder: MediaRecorder | undefined;
  let release = () => {};
  let deliver: Receiver = () => {};
  /** Whoever gets the recording is looking at it, and may close its place as an answer. */
  let delivering = false;
  let endActivity = () => {};

  store.subscribe((now, before) => {
    if (isBusy(now) === isBusy(before)) return;
    if (trackReference) setRecordingBusy(isBusy(now));
    endActivity();
    endActivity = isBusy(now) ? beginAppActivity('recording') : () => {};
  });

  async function listInputs() {
    const { signal } = life;
    const inputs = await listAudioInputs();
    if (signal.aborted) return;
    if (!sameInputs(inputs, knownInputs)) knownInputs = inputs;
    const { selectedInputId } = store.getState();
    if (store.getState().inputs === knownInputs) return;
    const listed = inputs.some(({ deviceId }) => deviceId === selectedInputId);
    store.setState({ inputs: knownInputs, selectedInputId: listed ? selectedInputId : '' });
  }

  /** Holds the microphone until the release, with the level and the time that go with it. */
  function follow(stream: MediaStream) {
    let told = 0;
    /** Below 0 without a meter. */
    let loudest = -1;
    let judged = false;
    let stopLevel = () => {};
    try {
      stopLevel = startInputLevelMonitor(stream, (level) => {
        const now = performance.now();
        loudest = Math.max(loudest, level);
        if (level > 0 && now - told < LEVEL_THROTTLE_MS) return;
        told = now;
        store.setState({ level });
      });
    } catch {
      // A recording without a meter is still a recording.
    }
    const began = performance.now();
    const timer = setInterval(() => {
      const { isRecording } = store.getState();
      if (!isRecording) return;
      const seconds = Math.round((performance.now() - began) / 100) / 10;
      store.setState({ seconds });
      if (judged || seconds < DEAF_AFTER_S) return;
      judged = true;
      if (loudest >= 0 && loudest < DEAF_LEVEL) announce(tr('recording.deaf'));
    }, TIMER_TICK_MS);
    release = () => {
      release = () => {};
      clearInterval(timer);
      stopLevel();
      for (const track of stream.getTracks()) track.stop();
    };
  }

  /** Goes on with what waits at its place, or begins. */
  async function start() {
    const { signal } = life;
    const { selectedInputId, channelMode } = store.getState();
    if (isBusy(store.getState()) || signal.aborted || takeUp()) return;
    store.setState({ isStarting: true });
    try {
      const stream = await navigator.mediaDevices.getUserMedia(
        buildAudioInputConstraints(selectedInputId, channelMode),
      );
      if (signal.aborted) {
        for (const track of stream.getTracks()) track.stop();
        return;
      }
      // The browser names the microphones only once one may be used.
      forgetAudioInputs();
      void listInputs();
      follow(stream);
      // Whoever stops a recording ends its tracks without a word.
      for (const track of stream.getTracks())
        track.addEventListener('ended', () => toast.warning(tr('recording.mic_lost')), { signal });
      const chunks: Blob[] = [];
      const started = startSupportedMediaRecorder(stream, {
        onChunk: (chunk) => {
          chunks.push(chunk);
          kept.add(chunk);
        },
        onStop: () => {
          kept.end();
          if (signal.aborted) return kept.leave();
          recorder = undefined;
          release();
          runRendererTask(HAND_OVER, () => finish(chunks, signal, started?.mimeType));
        },
      });
      recorder = started;
      if (started) kept.begin();
      if (started) store.setState({ isRecording: true, seconds: 0 });
      else {
        release();
        toast.error(tr('recording.recorder_unsupported'));
      }
    } catch (error) {
      release();
      if (!signal.aborted) toast.error(describeMicError(error), { duration: ERROR_SHOWN_MS });
    } finally {
      if (!signal.aborted) store.setState({ isStarting: false });
    }
  }

  async function finish(chunks: Blob[], signal: AbortSignal, recorded = '') {
    const type = chunks.findLast((chunk) => chunk.type)?.type || recorded;
    const sound = new Blob(chunks, { type });
    const isClick = sound.size < MIN_RECORDING_BYTES;
    store.setState({ isRecording: false, isCleaning: !isClick });
    if (isClick) {
      kept.forget();
      toast.error(tr('recording.too_short'));
      return;
    }
    const name = `recording.${extensionForMime(type)}`;
    const cleaned = await cleanAudio(sound, name, signal).catch(() => undefined);
    if (signal.aborted) return;
    let reception: Awaited<ReturnType<Receiver>> = 'failed';
    try {
      reception = await handOver(cleaned ?? new File([sound], name, { type }));
    } finally {
      if (!signal.aborted) store.setState({ isCleaning: false });
      if (reception === 'undecided' || reception === 'failed') kept.putBack();
      else kept.forget();
    }
    if (!cleaned && (!reception || reception === 'undecided')) toast.success(tr('recording.loaded_raw'));
    else if (!reception) toast.success(tr('recording.cleaned_loaded'));
  }

  async function handOver(file: File) {
    delivering = true;
    try {
      return await deliver(file);
    } finally {
      delivering = false;
    }
  }

  function takeUp(): boolean {
    const left = kept.takeUp();
    if (left.length > 0) runRendererTask(HAND_OVER, () => finish(left, life.signal));
    return left.length > 0;
  }

  return {
    store,
    start,
    /** Whoever is named last gets the next recording. */
    deliverTo(receiver: Receiver) {
      deliver = receiver;
    },
    stop() {
      if (recorder && recorder.state !== 'inactive') recorder.stop();
    },
    /** Follows the microphones until the returned close, which also ends a recording. */
    open() {
      life = new AbortController();
      const { signal } = life;
      void listInputs();
      navigator.mediaDevices?.addEventListener('devicechange', () => void listInputs(), { signal });
      if (kept.isRequested()) takeUp();
      return () => {
        life.abort();
        const { isRecording, isCleaning } = store.getState();
        if (isRecording || (isCleaning && !delivering)) toast.info(tr('recording.left'));
        // A recorder leaves its recording once it has handed out the end of it.
        if (isCleaning && !delivering) kept.leave();
        if (recorder?.state === 'recording') recorder.stop();
        release();
        recorder = undefined;
        store.setState({ isStarting: false, isRecording: false, isCleaning: false });
      };
    },
  };
}
