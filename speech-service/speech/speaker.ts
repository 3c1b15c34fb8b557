import { fineColoursOf } from './colour.ts';
import { resample } from '#shared/utils/resample.ts';
import { pitchOf } from '../sound/sound.ts';
import { Spectrogram } from '../sound/spectrogram.ts';

/** What a recording tells of its speaker. Whatever format it comes in, it tells the same. */
export interface Speaker {
  /** Middle pitch, 0 when nothing is voiced. */
  hertz: number;
  /** Whether mouth and throat are as long as a man's, however high he speaks. */
  longTract: boolean;
  /** How strong each range of the voice is, in decibels. */
  colour: number[];
  /** The background between the words against the voice, in decibels. */
  noise: number;
}

export function describeSpeaker(samples: Float32Array, sampleRate: number): Speaker {
  return {
    hertz: pitchOf(samples, sampleRate),
    longTract: hasLongTract(resample(samples, sampleRate, RATE)),
    colour: fineColoursOf(new Spectrogram(resample(samples, sampleRate, 24_000))),
    noise: noiseOf(samples, sampleRate),
  };
}

const RATE = 8000;
const FRAME = 320;
const STEP = 80;
const ORDER = 10;
const RESONANCES = 4;
/** The second and third resonance of a woman's mouth together lie higher, in hertz. */
const LONG_TRACT = 4000;

/** Loudness of each moment, and a level that so large a share of them stays below. */
function levelsOf(samples: Float32Array, frame: number, step: number) {
  const levels: number[] = [];
  for (let at = 0; at + frame <= samples.length; at += step) {
    let energy = 0;
    for (let i = at; i < at + frame; i++) energy += samples[i]! ** 2;
    levels.push(energy / frame);
  }
  const sorted = levels.toSorted((a, b) => a - b);
  return { levels, below: (share: number) => sorted[Math.floor(sorted.length * share)] ?? 0 };
}

function noiseOf(samples: Float32Array, sampleRate: number) {
  const frame = Math.round(sampleRate / 40);
  const { below } = levelsOf(samples, frame, frame);
  return Math.round(10 * Math.log10((below(0.05) + 1e-9) / (below(0.85) + 1e-9)));
}

/** The longer the tract, the lower its resonances, and the more of them lie below four kilohertz. */
function hasLongTract(speech: Float32Array) {
  const { levels, below } = levelsOf(speech, FRAME, STEP);
  const loud = below(0.6);
  const voiced = levels.flatMap((level, i) => (level > loud ? [peaksOf(predictor(speech, i * STEP))] : []));
  const full = voiced.filter(({ length }) => length === RESONANCES);
  const middle = full.reduce((sum, peaks) => sum + peaks[1]! + peaks[2]!, 0) / full.length;
  return full.length > voiced.length / 2 && middle < LONG_TRACT;
}

/** Linear prediction: the filter that a mouth is, without the voice in it. */
function predictor(speech: Float32Array, start: number) {
  const frame = new Float64Array(FRAME);
  for (let i = 0; i < FRAME; i++) {
    const window = 0.54 - 0.46 * Math.cos((2 * Math.PI * i) / FRAME);
    frame[i] = ((speech[start + i] ?? 0) - 0.97 * (speech[start + i - 1] ?? 0)) * window;
  }
  const likeness = Float64Array.from({ length: ORDER + 1 }, (_, lag) => {
    let sum = 0;
    for (let i = lag; i < FRAME; i++) sum += frame[i]! * frame[i - lag]!;
    return sum;
  });
  let filter = new Float64Array(ORDER + 1);
  filter[0] = 1;
  let rest = likeness[0]! * 1.0001 + 1e-12;
  for (let i = 1; i <= ORDER; i++) {
    let sum = likeness[i]!;
    for (let j = 1; j < i; j++) sum += filter[j]! * likeness[i - j]!;
    const turn = -sum / rest;
    filter = filter.map((value, j) => (j > 0 && j <= i ? value + turn * filter[i - j]! : value));
    rest *= 1 - turn * turn;
  }
  return filter;
}

const STEPS = 200;
const turns = (turn: (angle: number) => number) =>
  Float64Array.from({ length: 2 * STEPS }, (_, i) => turn((Math.PI * i) / STEPS));
const [cos, sin] = [turns(Math.cos), turns(Math.sin)];

/** Where the filter rings, in hertz. */
function peaksOf(filter: Float64Array) {
  const gains = Array.from({ length: STEPS }, (_, step) => {
    let [real, imaginary] = [0, 0];
    for (const [j, value] of filter.entries()) {
      real += value * cos[(step * j) % cos.length]!;
      imaginary += value * sin[(step * j) % sin.length]!;
    }
    return 1 / (real * real + imaginary * imaginary);
  });
  const hertz = RATE / 2 / STEPS;
  return gains.flatMap((gain, i) =>
    i > 3 && gain > (gains[i - 1] ?? 0) && gain >= (gains[i + 1] ?? Infinity) ? [i * hertz] : [],
  );
}
