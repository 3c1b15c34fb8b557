import createDetector from '@echogarden/fvad-wasm';
import { courseOf } from './likeness.ts';
import { resample } from '#shared/utils/resample.ts';
import { melodyOf } from '../sound/sound.ts';
import type { SoundFile } from '../sound/sound-file.ts';

const RATE = 16_000;
const FRAME = 480;
/** A whole number of frames. */
const PIECE_S = 30;
/** Shorter gaps belong to the sentence. */
const PAUSE_S = 0.5;
const SHORTEST_S = 0.2;
/** Between two people who answer each other there is hardly a pause. */
export const TURN_PAUSE_S = 0.25;

export interface Stretch {
  start: number;
  end: number;
}

let loading: ReturnType<typeof createDetector> | undefined;

/** Finds where somebody speaks in a sound that comes piece by piece. */
export class SpeechFinder {
  readonly #module: Awaited<ReturnType<typeof createDetector>>;
  readonly #detector: number;
  readonly #frame: number;
  readonly #pause: number;
  readonly #stretches: Stretch[] = [];
  #rest = new Float32Array();
  #frames = 0;

  private constructor(module: Awaited<ReturnType<typeof createDetector>>, pause: number) {
    this.#module = module;
    this.#pause = pause;
    this.#detector = module._fvad_new();
    this.#frame = module._malloc(FRAME * 2);
    module._fvad_set_mode(this.#detector, 2);
    module._fvad_set_sample_rate(this.#detector, RATE);
  }

  /** Gaps shorter than `pause` don't end a stretch. */
  static async open<T>(pause: number, work: (finder: SpeechFinder) => T | Promise<T>): Promise<T> {
    const finder = new SpeechFinder(await (loading ??= createDetector()), pause);
    try {
      return await work(finder);
    } finally {
      finder.#module._free(finder.#frame);
      finder.#module._fvad_free(finder.#detector);
    }
  }

  hear(samples: Float32Array, sampleRate: number) {
    const more = resample(samples, sampleRate, RATE);
    const speech = new Float32Array(this.#rest.length + more.length);
    speech.set(this.#rest);
    speech.set(more, this.#rest.length);
    const end = speech.length - (speech.length % FRAME);
    for (let at = 0; at < end; at += FRAME) this.#judge(speech.subarray(at, at + FRAME));
    this.#rest = speech.slice(end);
  }

  #judge(samples: Float32Array) {
    for (let i = 0; i < FRAME; i++)
      this.#module.HEAP16[this.#frame / 2 + i] = Math.max(-1, Math.min(1, samples[i]!)) * 32_767;
    const start = (this.#frames++ * FRAME) / RATE;
    if (this.#module._fvad_process(this.#detector, this.#frame, FRAME) !== 1) return;
    const end = start + FRAME / RATE;
    const last = this.#stretches.at(-1);
    if (last && start - last.end < this.#pause) last.end = end;
    else this.#stretches.push({ start, end });
  }

  /** So far, in seconds; the last one may go on. */
  get stretches(): Stretch[] {
    return this.#stretches.filter(({ start, end }) => end - start >= SHORTEST_S);
  }
}

/** The stretches of a recording, in seconds, where somebody speaks. */
export const findSpeech = (sound: SoundFile, pause = PAUSE_S): Promise<Stretch[]> =>
  SpeechFinder.open(pause, (finder) => {
    for (const { samples } of sound.pieces(PIECE_S)) finder.hear(samples, sound.sampleRate);
    return finder.stretches;
  });

/** A tenth of a second: in less than that noise changes by chance. */
const MOMENT = 800;
/** So many powers of ten below the loudest moments one hears the room, and no voice. */
const LOUD = 1.5;
/** Of the brightest moments against the dullest. Noise, hum and clicks stay below, a whisper and a shout above. */
const LEAST_CHANGE = 1.6;

/** A dull voice is known by its pitch, which never stands still as that of a hum does. */
const GLIDE = { leastVoiced: 0.3, leastChange: 1.08, quietest: 0.1 };

/** Whether a sound changes between vowels and hisses as speech does. Frames alone tell noise of its loudness from it badly. */
export function isSpoken(samples: Float32Array, sampleRate: number): boolean {
  const level = Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length);
  const even = samples.map((sample) => sample / level);
  const { loud, bright } = courseOf(even, sampleRate, MOMENT);
  const at = (values: Float32Array, share: number) => values[Math.floor((values.length - 1) * share)] ?? 0;
  const top = at(loud.toSorted(), 0.95);
  const heard = bright.filter((_, i) => loud[i]! > top - LOUD).toSorted();
  return at(heard, 0.9) > at(heard, 0.1) * LEAST_CHANGE || glides(even, sampleRate);
}

function glides(even: Float32Array, sampleRate: number): boolean {
  const melody = melodyOf(
    even.map((sample) => sample * GLIDE.quietest),
    sampleRate,
    0.05,
  );
  const voiced = melody.filter((hertz) => hertz > 0).sort();
  const at = (share: number) => voiced[Math.floor((voiced.length - 1) * share)] ?? 0;
  return voiced.length > melody.length * GLIDE.leastVoiced && at(0.9) > at(0.1) * GLIDE.leastChange;
}
