import { resample } from '#shared/utils/resample.ts';
import { BINS, Spectrogram } from '../sound/spectrogram.ts';

const RATE = 24_000;
/** The sound of a room reaches so many moments further than a voice, and fades by this share with each. */
const DELAY = 6;
const FADING = 0.8;
/** How loud it still is after the delay. */
const STRENGTH = 0.8;
/** What is left where one hears only the room, as a share of its strength. */
const LEFT = 0.3;

interface Sound {
  samples: Float32Array;
  sampleRate: number;
}

/** Takes away what a large room or a square throws back of the words before. It sounds odd, but is easier to understand. */
export function withoutEcho({ samples, sampleRate }: Sound): Sound {
  const sound = new Spectrogram(resample(samples, sampleRate, RATE));
  const { real, imaginary } = sound;
  const powers = real.map((value, at) => value * value + imaginary[at]! ** 2);
  const room = new Float32Array(BINS);
  for (let at = DELAY * BINS; at < real.length; at++) {
    const bin = at % BINS;
    room[bin] = FADING * room[bin]! + (1 - FADING) * powers[at - DELAY * BINS]!;
    const clear = Math.sqrt(Math.max(0, 1 - (STRENGTH * room[bin]!) / (powers[at]! + 1e-12)));
    real[at]! *= Math.max(LEFT, clear);
    imaginary[at]! *= Math.max(LEFT, clear);
  }
  sound.synthesise();
  return { samples: sound.samples, sampleRate: RATE };
}
