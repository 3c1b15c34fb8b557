/*
 * Turns a description into a WAV file. playScene has the prompt read into layers, renders each
 * into a buffer of its own, evens out their loudness and mixes them at the place of their turn;
 * then come the room's echo, the final gain and the fades. One random source is handed through all
 * layers in order, so adding or moving a layer changes the draws of those after it. makeEffect
 * packs the result into 16-bit samples.
 */
import { writeFile } from 'node:fs/promises';
import { replaceWhole } from '#node/files/replace-whole.ts';
import { randomFrom } from '../sound/random.ts';
import { amplify } from '../sound/sound.ts';
import { formatOf, wavFrame, writeSamples } from '../sound/wav.ts';
import { echo, Filter, type Random, RATE } from './craft.ts';
import { type Layer, readPrompt } from './read-prompt.ts';

/** All are equally loud, but for single clicks: peaks may be bent by so much and no more. */
const WANTED = { peak: 2, loudness: 0.14 };
const FAR = { hertz: 900, gain: 0.35, room: 0.6 };
const EDGE_S = { start: 0.01, end: 0.2 };

/** What brings a sound to the loudness of the others. */
function gainFor(samples: Float32Array): number {
  // The tiny starting values keep silence from dividing by zero.
  let [peak, energy] = [1e-9, 1e-12];
  for (const sample of samples) {
    peak = Math.max(peak, Math.abs(sample));
    energy += sample * sample;
  }
  // The smaller gain wins: a peak of 1 with a loudness of 0.05 allows 2 by peak and 2.8 by
  // loudness, so 2 is taken.
  return Math.min(WANTED.peak / peak, WANTED.loudness / Math.sqrt(energy / samples.length));
}

function makeLayer(layer: Layer, length: number, random: Random) {
  const { sound, isFar } = layer;
  const samples = new Float32Array(length);
  // A layer is told the length of its own turn, not of the whole effect, so moments fits its
  // events into that.
  sound.make(samples, { ...layer, seconds: length / RATE, random });
  if (isFar) {
    const [one, other] = [new Filter(FAR.hertz), new Filter(FAR.hertz)];
    for (let i = 0; i < length; i++) samples[i] = other.take(one.take(samples[i]!).low).low;
    echo(samples, FAR.room, 0.5);
  }
  // Layers are brought to a loudness of 1, or less where the peak limits them, and far ones to
  // 0.35 of that. Only their proportions matter here, since playScene sets the final level after
  // mixing.
  const gain = (gainFor(samples) / WANTED.loudness) * (isFar ? FAR.gain : 1);
  return samples.map((sample) => sample * gain);
}

/** Makes the sounds that a description names; other seeds give other rain. */
export function playScene(prompt: string, seconds: number, seed: number): Float32Array {
  const { layers, turns, room } = readPrompt(prompt);
  const random = randomFrom(seed);
  const output = new Float32Array(Math.round(seconds * RATE));
  for (const layer of layers) {
    // Start and end use the same rounding, so turns meet without gap or overlap: 100 samples in 3
    // turns split at 33 and 67.
    const start = Math.round((output.length * layer.turn) / turns);
    const end = Math.round((output.length * (layer.turn + 1)) / turns);
    for (const [i, sample] of makeLayer(layer, end - start, random).entries()) output[start + i]! += sample;
  }
  // The echo changes the loudness, so it has to come before the gain is measured.
  if (room > 0) echo(output, room, 0.6);
  amplify(output, gainFor(output));
  for (const [edge, place] of [
    [EDGE_S.start, (i: number) => i],
    [EDGE_S.end, (i: number) => output.length - 1 - i],
  ] as const) {
    const length = Math.round(edge * RATE);
    for (let i = 0; i < length; i++) output[place(i)]! *= i / length;
  }
  return output;
}

export async function makeEffect(wish: { prompt: string; seconds: number; seed: number; to: string }): Promise<void> {
  const data = writeSamples(playScene(wish.prompt, wish.seconds, wish.seed), 16);
  const { header, tail } = wavFrame(formatOf(16, RATE), data.length);
  await replaceWhole(wish.to, (draft) => writeFile(draft, Buffer.concat([header, data, tail])));
}
