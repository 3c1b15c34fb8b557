import { clamp } from '#shared/utils/clamp.ts';
import { EAR_PLACES, EAR_RANGES, loudMomentsOf } from '../sound/ear-ranges.ts';
import { BINS, type Spectrogram } from '../sound/spectrogram.ts';

/** The ranges that tell voices apart, as far as a telephone carries them; each ends where the next begins. */
const EDGES = [150, 350, 700, 1200, 2000, 3000, 4000];
const RATE = 24_000;
const binOf = (hertz: number) => Math.round((hertz / (RATE / 2)) * (BINS - 1));

/** A timbre may be bent so far towards a speaker's without sounding broken. What is taken away breaks less than what is added. */
const MOST_DB = { less: 14, more: 9 };
/** What a recording doesn't carry, such as the heights on a telephone, counts as no quieter than this. */
const SILENT_DB = 60;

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
  return againstMiddle(levels);
}

/** The same in ranges as narrow as an ear's: a speaker is known by them. Voices that were saved earlier have the others. */
export function fineColoursOf(sound: Spectrogram): number[] {
  const sums = new Float64Array(EAR_RANGES);
  const moments = loudMomentsOf(sound);
  for (const moment of moments) for (const [range, loud] of moment.entries()) sums[range]! += loud;
  const levels = Array.from(sums, (sum) => (10 * Math.LOG10E * sum) / Math.max(1, moments.length));
  return againstMiddle(levels).map((level) => clamp(level, -SILENT_DB, SILENT_DB));
}

function againstMiddle(levels: readonly number[]) {
  const middle = levels.reduce((sum, level) => sum + level, 0) / levels.length;
  return levels.map((level) => Math.round(level - middle));
}

/**
 * For each bin the factor that brings a sound near to a colour of either kind. The hisses of a recorded voice are sharp
 * enough by themselves.
 */
export function gainsTowards(sound: Spectrogram, colour: readonly number[], isRecorded = false): Float32Array {
  const isFine = colour.length === EAR_RANGES;
  const own = isFine ? fineColoursOf(sound) : coloursOf(sound);
  const decibels = own.map((level, range) => clamp((colour[range] ?? level) - level, -MOST_DB.less, MOST_DB.more));
  const most = isRecorded ? 0 : MOST_DB.more;
  if (!isFine) return gainsOf(decibels, Math.min(most, decibels.at(-1)!));
  return fineGainsOf(decibels.map((gain, range) => (range > EAR_PLACES[binOf(BEYOND)]! ? Math.min(most, gain) : gain)));
}

const fineGainsOf = (decibels: readonly number[]) =>
  Float32Array.from(EAR_PLACES, (exact) => {
    const place = clamp(exact, 0, EAR_RANGES - 1);
    const [before, after] = [Math.floor(place), Math.ceil(place)];
    return 10 ** ((decibels[before]! + (decibels[after]! - decibels[before]!) * (place - before)) / 20);
  });

/** Above the coarse ranges nothing was measured: here the gain has become that of all higher sounds. */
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
