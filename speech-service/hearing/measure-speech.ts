import type { Stretch } from './detector.ts';
import { pitchOf } from '../sound/sound.ts';
import { SoundFile } from '../sound/sound-file.ts';

/** How somebody says a line. */
export interface Delivery {
  /** 0 when nothing is voiced. */
  hertz: number;
  /** How loud the words are, against the loudest that a file can hold. */
  decibels: number;
}

const LONGEST_S = 6;
const MOMENT_S = 0.03;
/** So quiet, nobody speaks. */
const SILENCE_DB = -60;

/** How each stretch of a film is spoken. */
export const measureSpeech = ({ path, stretches }: { path: string; stretches: readonly Stretch[] }) =>
  SoundFile.open(path, (sound) =>
    stretches.map(({ start, end }): Delivery => {
      const samples = sound.read(start, Math.min(end, start + LONGEST_S));
      return { hertz: pitchOf(samples, sound.sampleRate), decibels: loudnessOf(samples, sound.sampleRate) };
    }),
  );

/** Of the louder half of its moments, since pauses don't count. */
function loudnessOf(samples: Float32Array, sampleRate: number) {
  const moment = Math.round(MOMENT_S * sampleRate);
  const energies: number[] = [];
  for (let at = 0; at + moment <= samples.length; at += moment) {
    let energy = 0;
    for (let i = at; i < at + moment; i++) energy += samples[i]! ** 2;
    energies.push(energy / moment);
  }
  const loud = energies.sort((a, b) => b - a).slice(0, Math.ceil(energies.length / 2));
  const mean = loud.reduce((sum, energy) => sum + energy, 0) / Math.max(1, loud.length);
  return Math.max(SILENCE_DB, 10 * Math.log10(mean + 1e-9));
}

/** How somebody speaks as a rule. */
export function middleOf(deliveries: readonly Delivery[]): Delivery {
  const middle = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
  return {
    hertz: middle(deliveries.map(({ hertz }) => hertz).filter((hertz) => hertz > 0)),
    decibels: middle(deliveries.map(({ decibels }) => decibels)),
  };
}

/** Where the words of a clip begin and end. */
export const findEdges = (path: string) => SoundFile.open(path, (sound) => edgesOf(sound.read(), sound.sampleRate));

export function edgesOf(samples: Float32Array, sampleRate: number): Stretch {
  const peak = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0);
  const loud = (sample: number) => Math.abs(sample) > peak * 0.02;
  const start = Math.max(0, samples.findIndex(loud)) / sampleRate;
  return { start, end: Math.max(start, (samples.findLastIndex(loud) + 1) / sampleRate) };
}
