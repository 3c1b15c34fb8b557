import createDetector from '@echogarden/fvad-wasm';
import { courseOf } from './likeness.ts';
import { resample } from '#shared/utils/resample.ts';
import { melodyOf } from './sound.ts';
import type { SoundFile } from './sound-file.ts';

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

/** The stretches of a recording, in seconds, where somebody speaks; gaps shorter than `pause` don't end one. */
export async function findSpeech(sound: SoundFile, pause = PAUSE_S): Promise<Stretch[]> {
  const module = await (loading ??= createDetector());
  const detector = module._fvad_new();
  const frame = module._malloc(FRAME * 2);
  const stretches: Stretch[] = [];
  try {
    module._fvad_set_mode(detector, 2);
    module._fvad_set_sample_rate(detector, RATE);
    for (const piece of sound.pieces(PIECE_S)) {
      const speech = resample(piece.samples, sound.sampleRate, RATE);
      for (let at = 0; at + FRAME <= speech.length; at += FRAME) {
        for (let i = 0; i < FRAME; i++)
          module.HEAP16[frame / 2 + i] = Math.max(-1, Math.min(1, speech[at + i] ?? 0)) * 32_767;
        if (module._fvad_process(detector, frame, FRAME) !== 1) continue;
        const start = piece.at + at / RATE;
        const end = start + FRAME / RATE;
        const last = stretches.at(-1);
        if (last && start - last.end < pause) last.end = end;
        else stretches.push({ start, end });
      }
    }
  } finally {
    module._free(frame);
    module._fvad_free(detector);
  }
  return stretches.filter(({ start, end }) => end - start >= SHORTEST_S);
}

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
