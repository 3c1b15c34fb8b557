import { BINS, type Spectrogram } from './spectrogram.ts';

const RATE = 24_000;
/** Ranges as wide as an ear's, up to where recordings of films still agree. */
export const EAR_RANGES = 24;
const HERTZ = { lowest: 120, highest: 7000 };
/** Quieter moments, against the loudest ones, hold more of the room than of the voice. */
const LOUD_DB = 25;

const pitchSteps = (hertz: number) => Math.log(1 + hertz / 700);
const width = (pitchSteps(HERTZ.highest) - pitchSteps(HERTZ.lowest)) / (EAR_RANGES + 1);
/** For each bin its place among the middles of the ranges. */
export const EAR_PLACES = Float64Array.from(
  { length: BINS },
  (_, bin) => (pitchSteps((bin / (BINS - 1)) * (RATE / 2)) - pitchSteps(HERTZ.lowest)) / width - 1,
);

/** How loud each range is, as a logarithm, in every moment that holds the voice. */
export function loudMomentsOf(sound: Spectrogram): Float64Array[] {
  const heard = Array.from({ length: sound.frames }, (_, frame) => momentOf(sound, frame));
  const levels = heard.map(({ level }) => level).sort((one, other) => one - other);
  const quiet = (levels[Math.floor(levels.length * 0.95)] ?? 0) - LOUD_DB;
  return heard.flatMap(({ ranges, level }) => (level > quiet ? [ranges] : []));
}

function momentOf({ real, imaginary }: Spectrogram, frame: number) {
  const ranges = new Float64Array(EAR_RANGES).fill(1e-6);
  let energy = 1e-9;
  for (let bin = 0; bin < BINS; bin++) {
    const power = real[frame * BINS + bin]! ** 2 + imaginary[frame * BINS + bin]! ** 2;
    energy += power;
    const range = Math.floor(EAR_PLACES[bin]!);
    const share = EAR_PLACES[bin]! - range;
    if (range >= 0 && range < EAR_RANGES) ranges[range]! += power * (1 - share);
    if (range >= -1 && range < EAR_RANGES - 1) ranges[range + 1]! += power * share;
  }
  return { ranges: ranges.map(Math.log), level: 10 * Math.log10(energy) };
}
