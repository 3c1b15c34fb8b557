import { OUTPUT_RATE } from './rates.ts';
import { melodyOf } from './sound.ts';

const STEP_S = 0.01;
/** Where nothing is voiced, the sound is taken over in pieces of this length. */
const UNVOICED_S = 0.006;

/**
 * Cuts the sound into single swings of the voice and lays them out anew: their distance makes the pitch, the speed at
 * which each is read the place of its resonances.
 */
export function shift(samples: Float32Array, { pitch, resonance }: { pitch: number; resonance: number }) {
  const melody = melodyOf(samples, OUTPUT_RATE, STEP_S);
  const swings = findSwings(samples, melody);
  const output = new Float32Array(samples.length);
  let next = 0;
  for (let at = 0; at < samples.length;) {
    while (next + 1 < swings.length && Math.abs(swings[next + 1]!.at - at) <= Math.abs(swings[next]!.at - at)) next++;
    const swing = swings[next];
    if (!swing) break;
    const times = swing.voiced ? pitch : 1;
    const half = Math.floor(swing.length / resonance);
    // The closer they lie, the more of them add up.
    const weight = resonance / times;
    for (let i = -half; i <= half; i++) {
      const place = at + i;
      if (place < 0 || place >= output.length) continue;
      const source = swing.at + i * resonance;
      const before = Math.floor(source);
      const share = source - before;
      const sample = (samples[before] ?? 0) * (1 - share) + (samples[before + 1] ?? 0) * share;
      output[place]! += sample * weight * (0.5 + 0.5 * Math.cos((Math.PI * i) / (half + 1)));
    }
    at += Math.max(1, Math.round(swing.length / times));
  }
  return output;
}

interface Swing {
  at: number;
  length: number;
  voiced: boolean;
}

/** Each begins where the one before ended, at the strongest sample near there. */
function findSwings(samples: Float32Array, melody: Float64Array): Swing[] {
  const swings: Swing[] = [];
  for (let at = 0; at < samples.length;) {
    const hertz = melody[Math.floor(at / OUTPUT_RATE / STEP_S)] ?? 0;
    const voiced = hertz > 0;
    const length = Math.round(voiced ? OUTPUT_RATE / hertz : UNVOICED_S * OUTPUT_RATE);
    if (voiced)
      at = strongest(samples, Math.max((swings.at(-1)?.at ?? -1) + 1, at - (length >> 2)), at + (length >> 2));
    swings.push({ at, length, voiced });
    at += length;
  }
  return swings;
}

function strongest(samples: Float32Array, from: number, to: number) {
  let best = from;
  for (let at = from; at < Math.min(to, samples.length); at++) if (samples[at]! > samples[best]!) best = at;
  return best;
}
