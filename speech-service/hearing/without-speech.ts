import { clamp } from '#shared/utils/clamp.ts';
import { Spectrogram } from '../sound/spectrogram.ts';

/** In samples. So long a moment tells a note from a voice, whose pitch never stands still. */
const MOMENT = 4096;
/**
 * How long a note sounds on at one height. Without a pause to compare with, only a longer one is no vowel for certain.
 */
const NOTE_S = { compared: 0.35, alone: 0.5, steady: 0.6 };
/** What falls no further below its usual strength is an instrument, also where no pause has any music. */
const STEADY = 0.6;
/** Music in the pauses tells how loud it can be near the same pitch. */
const SAME_PITCH = 0.25;
/** What sounds behind speech is told by the pauses so near to it, if they last for a few moments. */
export const AROUND_S = 3;
const FEW = 4;
/** Noise swings around its usual strength: this is what leaves it as loud as it was. */
const TO_NOISE = { fromUsual: 1.33, fromQuietest: 2.5 };
const QUIETEST = 0.1;
/** Speech that is left in dead silence. */
const LEFT = 0.03;
const NOTHING = 1e-9;

/**
 * A sound in which noise and music go on and speech is hardly heard. `isPause` tells of a stretch whether nobody speaks
 * there.
 */
export function withoutSpeech(
  samples: Float32Array,
  sampleRate: number,
  isPause: (start: number, end: number) => boolean,
): Float32Array {
  const sound = new Spectrogram(samples, MOMENT);
  const { frames, bins, hop, real, imaginary } = sound;
  const pauses = new Set<number>();
  for (let frame = 0; frame < frames; frame++) {
    const end = (frame + 1) * hop;
    const isWhole = end >= MOMENT && end <= samples.length;
    if (isWhole && isPause((end - MOMENT) / sampleRate, end / sampleRate)) pauses.add(frame);
  }
  const strengths = real.map((value, i) => Math.sqrt(value * value + imaginary[i]! * imaginary[i]!));
  const noteLength = pauses.size >= FEW ? NOTE_S.compared : NOTE_S.alone;
  const notes = notesIn(strengths, bins, Math.round((noteLength * sampleRate) / hop));
  const loudest = pauses.size >= FEW ? loudestNotes(notes, bins, pauses) : undefined;
  const steady = loudest && notesIn(strengths, bins, Math.round((NOTE_S.steady * sampleRate) / hop), STEADY);
  const around = Math.round((AROUND_S * sampleRate) / hop);
  let at = 0;
  for (const noise of noiseAlong(strengths, { frames, bins, around }, pauses))
    for (let bin = 0; bin < bins; bin++, at++) {
      const note = Math.max(steady?.[at] ?? 0, Math.min(notes[at]!, loudest?.[bin] ?? Infinity));
      const gain = clamp(Math.max(noise[bin]!, note) / (strengths[at]! + NOTHING), LEFT, 1);
      real[at]! *= gain;
      imaginary[at]! *= gain;
    }
  sound.synthesise();
  return sound.samples;
}

/** What sounds on at one height for so many moments, and never falls below this share of its usual strength. */
function notesIn(strengths: Float32Array, bins: number, length: number, steadiness = 0) {
  const notes = strengths.slice();
  // Each step widens what every moment knows of those after it, and then of those before.
  const steps: number[] = [];
  for (let known = 1; known < length; known += steps.at(-1)!) steps.push(Math.min(known, length - known));
  for (const step of steps)
    for (let i = 0, next = step * bins; next < notes.length; i++, next++) notes[i] = Math.min(notes[i]!, notes[next]!);
  // What the end cuts short could as well be speech.
  notes.fill(0, Math.max(0, notes.length - (length - 1) * bins));
  if (steadiness > 0) dropUnsteady(notes, strengths, { bins, length, steadiness });
  for (const step of steps)
    for (let i = notes.length - 1, last = i - step * bins; last >= 0; i--, last--)
      notes[i] = Math.max(notes[i]!, notes[last]!);
  return notes;
}

/** `notes`: how faint each pitch gets within so many moments from each one on. */
function dropUnsteady(
  notes: Float32Array,
  strengths: Float32Array,
  { bins, length, steadiness }: { bins: number; length: number; steadiness: number },
) {
  const logarithms = strengths.map((strength) => Math.log(strength + NOTHING));
  const least = Math.log(steadiness);
  const sums = new Float64Array(bins);
  for (let last = 0, first = (1 - length) * bins; last < notes.length; last++, first++) {
    const bin = last % bins;
    sums[bin]! += logarithms[last]!;
    if (first < 0) continue;
    if (Math.log(notes[first]! + NOTHING) < sums[bin]! / length + least) notes[first] = 0;
    sums[bin]! -= logarithms[first]!;
  }
}

/** How loud notes are in the pauses, near each pitch. */
function loudestNotes(notes: Float32Array, bins: number, pauses: ReadonlySet<number>) {
  const loudest = new Float32Array(bins);
  for (const frame of pauses)
    for (let bin = 0; bin < bins; bin++) loudest[bin] = Math.max(loudest[bin]!, notes[frame * bins + bin]!);
  return loudest.map((_, bin) => {
    const near = Math.floor(bin * SAME_PITCH) + 2;
    return loudest.subarray(Math.max(0, bin - near), bin + near + 1).reduce((one, other) => Math.max(one, other));
  });
}

/** How loud the noise is behind each moment, by the pauses around it. */
function* noiseAlong(
  strengths: Float32Array,
  { frames, bins, around }: { frames: number; bins: number; around: number },
  pauses: ReadonlySet<number>,
) {
  // Of logarithms, in which a door that is slammed counts no more than it lasts.
  const sums = new Float64Array(bins);
  let count = 0;
  const add = (frame: number, sign: 1 | -1) => {
    if (!pauses.has(frame)) return false;
    count += sign;
    for (let bin = 0; bin < bins; bin++) sums[bin]! += sign * Math.log(strengths[frame * bins + bin]! + NOTHING);
    return true;
  };
  const usual = () => Float32Array.from(sums, (sum) => TO_NOISE.fromUsual * Math.exp(sum / count));

  for (const frame of pauses) add(frame, 1);
  let noise = count >= FEW ? usual() : quietest(strengths, frames, bins);
  sums.fill(0);
  count = 0;
  for (let frame = -around; frame < frames; frame++) {
    const hasCome = add(frame + around, 1);
    const hasGone = add(frame - around, -1);
    if ((hasCome || hasGone) && count >= FEW) noise = usual();
    if (frame >= 0) yield noise;
  }
}

/** Between words each pitch falls back to the noise alone. */
function quietest(strengths: Float32Array, frames: number, bins: number) {
  const course = new Float32Array(frames);
  return Float32Array.from({ length: bins }, (_, bin) => {
    for (let frame = 0; frame < frames; frame++) course[frame] = strengths[frame * bins + bin]!;
    return TO_NOISE.fromQuietest * course.sort()[Math.floor(frames * QUIETEST)]!;
  });
}
