import { SoundFile } from './sound-file.ts';
import { writeSamples } from './wav.ts';
import { writeWavPieces } from './wav-pieces.ts';

/** A part of a sound, how many times longer it lasts in the new one, and when it comes there. */
export interface SlowedPart {
  start: number;
  end: number;
  stretch: number;
  at: number;
}

export interface SlowDown {
  /** The channels of one sound, which stay together. */
  from: readonly string[];
  to: readonly string[];
  parts: readonly SlowedPart[];
}

const HOP_S = 0.02;
/** So far a moment may be taken from elsewhere for its waves to go on where the last ones ended. */
const SEARCH_S = 0.008;
const LOOKED_AT = 4;
const CACHED_S = 20;

/** Writes a sound that lasts longer in some parts; its pitch stays. */
export async function slowDown({ from, to, parts }: SlowDown): Promise<void> {
  const last = parts.at(-1);
  if (!last) return;
  const seconds = last.at + (last.end - last.start) * last.stretch;
  let places: number[] | undefined;
  for (const [i, path] of from.entries())
    await SoundFile.open(path, async (sound) => {
      const rate = sound.sampleRate;
      const hop = Math.round(HOP_S * rate);
      const samplesAt = reader(sound);
      places ??= findPlaces({ samplesAt, rate, hop, frames: Math.ceil((seconds * rate) / hop) + 1 }, parts);
      await write(to[i]!, places, samplesAt, { rate, hop, length: Math.round(seconds * rate) });
    });
}

type SamplesAt = (place: number, length: number) => Float32Array;

/** Samples from any place, of which the next is mostly near the last. */
function reader(sound: SoundFile): SamplesAt {
  const { sampleRate } = sound;
  let start = 0;
  let cached = new Float32Array(0);
  return (place, length) => {
    if (place < start || place + length > start + cached.length) {
      start = Math.max(0, place - sampleRate);
      cached = sound.read(start / sampleRate, start / sampleRate + CACHED_S);
    }
    const piece = cached.subarray(Math.max(0, place - start), Math.max(0, place - start + length));
    if (piece.length === length) return piece;
    const padded = new Float32Array(length);
    padded.set(piece);
    return padded;
  };
}

interface Source {
  samplesAt: SamplesAt;
  rate: number;
  hop: number;
  frames: number;
}

/** For each moment of the new sound the place in the old one that it is taken from. */
function findPlaces({ samplesAt, rate, hop, frames }: Source, parts: readonly SlowedPart[]) {
  const reach = Math.round(SEARCH_S * rate);
  const places: number[] = [];
  let part = 0;
  for (let frame = 0; frame < frames; frame++) {
    const second = (frame * hop) / rate;
    while (parts[part + 1] && parts[part + 1]!.at <= second) part++;
    const { start, stretch, at } = parts[part]!;
    const wanted = Math.round((start + (second - at) / stretch) * rate);
    const next = (places.at(-1) ?? wanted - hop) + hop;
    const near = Math.abs(next - wanted) <= reach;
    places.push(stretch === 1 && near ? next : Math.max(0, likest(samplesAt, next, wanted, { reach, hop })));
  }
  return places;
}

function likest(samplesAt: SamplesAt, next: number, wanted: number, { reach, hop }: { reach: number; hop: number }) {
  const goal = samplesAt(Math.max(0, next), hop);
  const from = Math.max(0, wanted - reach);
  const around = samplesAt(from, hop + 2 * reach);
  let best = { place: wanted, score: -Infinity };
  for (let shift = 0; shift <= 2 * reach; shift += LOOKED_AT) {
    let score = 0;
    let energy = 1e-6;
    for (let i = 0; i < hop; i += LOOKED_AT) {
      const sample = around[shift + i]!;
      score += sample * goal[i]!;
      energy += sample * sample;
    }
    score /= Math.sqrt(energy);
    if (score > best.score) best = { place: from + shift, score };
  }
  return best.place;
}

interface Shape {
  rate: number;
  hop: number;
  length: number;
}

/** Lays the moments from `first` on over each other, each fading in while the last one fades out. */
function overlay(places: readonly number[], samplesAt: SamplesAt, hop: number, first = 0, last = places.length) {
  const fade = Float32Array.from({ length: hop }, (_, i) => 0.5 - 0.5 * Math.cos((Math.PI * i) / hop));
  const piece = new Float32Array((last - first) * hop);
  for (let frame = first; frame < last; frame++) {
    const place = places[frame]!;
    const old = samplesAt((places[frame - 1] ?? place - hop) + hop, hop);
    const now = samplesAt(place, hop);
    const start = (frame - first) * hop;
    for (let i = 0; i < hop; i++) piece[start + i] = old[i]! * (1 - fade[i]!) + now[i]! * fade[i]!;
  }
  return piece;
}

function write(to: string, places: readonly number[], samplesAt: SamplesAt, { rate, hop, length }: Shape) {
  const perPiece = Math.ceil((CACHED_S * rate) / hop);
  return writeWavPieces(to, { sampleRate: rate }, async (add) => {
    let left = length * 2;
    for (let first = 0; first < places.length && left > 0; first += perPiece) {
      const piece = overlay(places, samplesAt, hop, first, Math.min(places.length, first + perPiece));
      const data = writeSamples(piece, 16).subarray(0, left);
      await add(data);
      left -= data.length;
    }
  });
}

/** A short sound, so many times faster; its pitch stays. */
export function atPace({ samples, sampleRate: rate }: { samples: Float32Array; sampleRate: number }, pace: number) {
  if (pace === 1) return samples;
  const length = Math.round(samples.length / pace);
  const hop = Math.round(HOP_S * rate);
  const samplesAt = (place: number, count: number) => {
    const piece = new Float32Array(count);
    piece.set(samples.subarray(Math.max(0, place), Math.max(0, place + count)));
    return piece;
  };
  const whole = { start: 0, end: samples.length / rate, stretch: 1 / pace, at: 0 };
  const places = findPlaces({ samplesAt, rate, hop, frames: Math.ceil(length / hop) }, [whole]);
  return overlay(places, samplesAt, hop).subarray(0, length);
}
