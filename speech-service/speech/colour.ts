import { BINS, type Spectrogram } from './spectrogram.ts';

/** The ranges that tell voices apart, as far as a telephone carries them; each ends where the next begins. */
const EDGES = [150, 350, 700, 1200, 2000, 3000, 4000];
const RATE = 24_000;
const binOf = (hertz: number) => Math.round((hertz / (RATE / 2)) * (BINS - 1));

/** How strong each range is against their middle, in decibels. */
export function coloursOf({ frames, real, imaginary }: Spectrogram): number[] {
  const levels = EDGES.slice(1).map((end, range) => {
    let energy = 1e-9;
    const [first, last] = [binOf(EDGES[range]!), binOf(end)];
    for (let frame = 0; frame < frames; frame++)
      for (let at = frame * BINS + first; at < frame * BINS + last; at++)
        energy += real[at]! ** 2 + imaginary[at]! ** 2;
    return 10 * Math.log10(energy / (last - first));
  });
  const middle = levels.reduce((sum, level) => sum + level, 0) / levels.length;
  return levels.map((level) => Math.round(level - middle));
}

/** Nothing above was measured: here the gain has become that of all higher sounds. */
const BEYOND = 5000;

/**
 * For each bin the factor that raises the ranges by so many decibels, without steps between them. What lies higher is
 * raised like the last range, unless `beyond` says otherwise.
 */
export function gainsOf(decibels: readonly number[], beyond = decibels.at(-1) ?? 0): Float32Array {
  const middles = [...decibels.map((_, range) => Math.sqrt(EDGES[range]! * EDGES[range + 1]!)), BEYOND];
  const levels = [...decibels, beyond];
  return Float32Array.from({ length: BINS }, (_, bin) => {
    const hertz = (bin / (BINS - 1)) * (RATE / 2);
    const next = middles.findIndex((middle) => middle > hertz);
    if (next <= 0) return 10 ** (levels.at(next)! / 20);
    const [low, high] = [middles[next - 1]!, middles[next]!];
    const share = Math.log(hertz / low) / Math.log(high / low);
    return 10 ** ((levels[next - 1]! * (1 - share) + levels[next]! * share) / 20);
  });
}
