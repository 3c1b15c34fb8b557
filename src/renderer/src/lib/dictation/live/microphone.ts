import { abortableDelay } from '../../abortable-delay.ts';
import { levelOf } from '../../recording/input-level.ts';
import { startMicCapture } from '../../recording/mic-capture.ts';
import { buildAudioInputConstraints } from '../../recording/microphone.ts';

const RATE = 16_000;
/** What a browser takes away to please the ear costs a speech model words. */
const FOR_WORDS = { echoCancellation: false, noiseSuppression: false, autoGainControl: true };

/** Silence is that much lower than the voice. */
const SILENCE = 0.05;
/** After so long a silence, no word is on its way in the last bit of sound. */
const SILENCE_MS = 100;
const LAST_BIT_MS = 60;
/** The browser gathers some sound before it hands it over. */
const GATHERED_MS = 50;
/** How late a wireless microphone can be: for those that don't tell. */
const WIRELESS_MS = 300;
/** Some are later than they tell. As long as a word goes on, it is heard out; noise is softer than that. */
const WORD = 0.25;
const WORD_END_MS = 60;
const HEARD_OUT_MS = 250;
/** One that hands over nothing any more isn't waited for. */
const PATIENCE_MS = 500;

/** A track of a device tells how long its sound was on its way. */
type Track = MediaStreamTrack & { stats?: { deliveredFrames: number; latency: number } };

interface MicrophoneOptions {
  signal: AbortSignal;
  onSound: (frame: Float32Array) => void;
  /** It was unplugged or taken away. */
  onLost: () => void;
}

/** Hands over what it hears until the person has finished speaking, and not a word beyond. */
export class Microphone {
  /** Nothing is handed over meanwhile. */
  paused = false;
  readonly #options: MicrophoneOptions;
  readonly #life = new AbortController();
  #track: Track | undefined;
  #level = 0;
  #loudest = 0;
  /** Heard since the last word, in the time of its sound: a busy machine hands it over late. */
  #silence = 0;
  /** Heard since the last strong part of a word. */
  #lull = 0;
  #heardAt = 0;
  /** So much sound is still to come of what was said before the end. */
  #missing = Infinity;
  #onAllHeard = () => {};

  constructor(options: MicrophoneOptions) {
    this.#options = options;
    options.signal.addEventListener('abort', () => this.#life.abort());
  }

  /** How loud it is now, from 0 to 1. */
  get level(): number {
    return this.#life.signal.aborted ? 0 : this.#level;
  }

  async open(deviceId: string): Promise<void> {
    const { signal } = this.#life;
    const { audio } = buildAudioInputConstraints(deviceId, 'mono');
    const opening = navigator.mediaDevices.getUserMedia({ audio: { ...(audio as object), ...FOR_WORDS } });
    const close = async () => {
      for (const track of (await opening).getTracks()) track.stop();
    };
    whenAborted(signal, () => void close().catch(() => {}));
    const stop = await startMicCapture(opening, RATE, (frame) => this.#hear(frame));
    whenAborted(signal, stop);
    this.#heardAt = performance.now();
    this.#track = (await opening).getAudioTracks()[0];
    this.#track?.addEventListener('ended', this.#options.onLost);
  }

  /** Ends once all that was said until now has been handed over. */
  async finish(): Promise<void> {
    if (this.#track && !this.paused) await this.#hearOut(this.#track);
    this.#life.abort();
  }

  async #hearOut({ stats }: Track): Promise<void> {
    const delay = stats?.deliveredFrames ? stats.latency : WIRELESS_MS;
    this.#missing = delay + performance.now() - this.#heardAt;
    if (this.#hasHeardAll()) return;
    const { promise, resolve } = Promise.withResolvers<void>();
    this.#onAllHeard = resolve;
    const patience = abortableDelay(this.#missing + HEARD_OUT_MS + PATIENCE_MS, this.#life.signal);
    await Promise.race([promise, patience]).catch(() => {});
  }

  #hasHeardAll(): boolean {
    if (this.#silence > SILENCE_MS) return this.#missing < LAST_BIT_MS;
    return this.#missing <= -(this.#lull < WORD_END_MS ? HEARD_OUT_MS : GATHERED_MS);
  }

  #hear(frame: Float32Array): void {
    if (this.#life.signal.aborted) return;
    this.#heardAt = performance.now();
    if (this.paused) return;
    const length = (frame.length / RATE) * 1000;
    this.#level = levelOf(frame);
    this.#loudest = Math.max(this.#loudest, this.#level);
    this.#silence = this.#level > this.#loudest * SILENCE ? 0 : this.#silence + length;
    this.#lull = this.#level > this.#loudest * WORD ? 0 : this.#lull + length;
    this.#options.onSound(frame);
    this.#missing -= length;
    if (this.#hasHeardAll()) this.#onAllHeard();
  }
}

function whenAborted(signal: AbortSignal, act: () => void): void {
  if (signal.aborted) act();
  else signal.addEventListener('abort', act);
}
