import type { Stretch } from './detector.ts';
import { SoundFile } from '../sound/sound-file.ts';

const PIECE_S = 30;
const MOMENT_S = 0.01;
/** As fine as a strip across a wide screen can show. */
const MOST_PEAKS = 4000;

/** Before a word it is quiet for so many moments, and then loud for as many. */
const AROUND = 6;
const RISE_DB = 12;
/** The detector hears a word a little after it has begun, or before. */
const LEEWAY_S = 0.2;
/** Nobody says a word in less. */
const SHORTEST_WORD_S = 0.05;
/** Two words don't begin within this time. */
const APART_S = 0.15;
/** So quiet, nobody speaks. */
const SILENCE_DB = -60;

export interface Onsets {
  /** In seconds. */
  onsets: number[];
  /** How loud it is, evenly along the recording; the loudest is 1. */
  peaks: number[];
}

/** Where words begin after a breath, or a moment of silence. */
export const findOnsets = ({ path, speech }: { path: string; speech: readonly Stretch[] }) =>
  SoundFile.open(path, (sound): Onsets => {
    const { decibels, loudest } = measure(sound);
    const rises = speech.flatMap((stretch) => risesIn(decibels, stretch));
    const onsets = rises.filter((at, i) => i === 0 || at - rises[i - 1]! >= APART_S);
    return { onsets: onsets.map((at) => Number(at.toFixed(2))), peaks: shrink(loudest) };
  });

function measure(sound: SoundFile) {
  const count = Math.ceil(sound.seconds / MOMENT_S);
  const decibels = new Float32Array(count).fill(SILENCE_DB);
  const loudest = new Float32Array(count);
  const moment = Math.round(MOMENT_S * sound.sampleRate);
  for (const { at, samples } of sound.pieces(PIECE_S)) {
    const first = Math.round(at / MOMENT_S);
    for (let from = 0; from < samples.length; from += moment) {
      const to = Math.min(samples.length, from + moment);
      let energy = 0;
      let peak = 0;
      for (let i = from; i < to; i++) {
        const sample = samples[i]!;
        energy += sample * sample;
        peak = Math.max(peak, Math.abs(sample));
      }
      const index = first + from / moment;
      decibels[index] = Math.max(SILENCE_DB, 10 * Math.log10(energy / (to - from) + 1e-9));
      loudest[index] = peak;
    }
  }
  return { decibels, loudest };
}

function risesIn(decibels: Float32Array, { start, end }: Stretch): number[] {
  const mean = (from: number) => {
    let sum = 0;
    for (let i = from; i < from + AROUND; i++) sum += decibels[i] ?? SILENCE_DB;
    return sum / AROUND;
  };
  const rise = (at: number) => mean(at) - mean(at - AROUND);
  const found: number[] = [];
  const last = (end - SHORTEST_WORD_S) / MOMENT_S;
  for (let at = Math.max(0, Math.round((start - LEEWAY_S) / MOMENT_S)); at < last; at++) {
    const now = rise(at);
    // The steepest place of each rise.
    if (now >= RISE_DB && now >= rise(at - 1) && now > rise(at + 1)) found.push(at * MOMENT_S);
  }
  return found;
}

function shrink(loudest: Float32Array): number[] {
  const count = Math.min(MOST_PEAKS, loudest.length);
  const peaks = Array.from({ length: count }, (_, i) =>
    loudest
      .subarray(Math.floor((i * loudest.length) / count), Math.floor(((i + 1) * loudest.length) / count))
      .reduce((most, peak) => Math.max(most, peak), 0),
  );
  const top = peaks.reduce((most, peak) => Math.max(most, peak), 0) || 1;
  return peaks.map((peak) => Number((peak / top).toFixed(3)));
}
