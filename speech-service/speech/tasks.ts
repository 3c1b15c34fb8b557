import { createHash } from 'node:crypto';
import { open, readFile, rename, rm } from 'node:fs/promises';
import { createMp3Encoder } from 'wasm-media-encoders';
import { clean } from './cleaning.ts';
import { findSpeech, type Stretch } from './detector.ts';
import { courseOf, likeness, STEPS_PER_SECOND } from './likeness.ts';
import { inspectSamples } from './quality.ts';
import { master, pitchOf, resample } from './sound.ts';
import { synthesize } from './synthesizer.ts';
import { type Voice, TEXT_NOTE } from './voice.ts';
import { type Bits, formatOf, readSamples, readWav, type WavFile, wavFrame, writeSamples } from './wav.ts';

/** The heavy work. All of it runs in the worker thread, so that the service answers while it speaks. */

export const OUTPUT_RATE = 24_000;

export interface Line {
  text: string;
  language: string;
  voice: Voice;
  speed: number;
  /** 1 leaves the loudness as it is. */
  volume: number;
  mastered: boolean;
  bits: Bits;
}

async function speak({ text, language, voice, speed, volume, mastered, bits }: Line): Promise<Uint8Array<ArrayBuffer>> {
  const { samples, sampleRate } = await synthesize(text, voice.accent ?? language, voice, speed);
  const output = resample(samples, sampleRate, OUTPUT_RATE);
  if (mastered) master(output, 1.6 * volume);
  else if (volume !== 1) for (let i = 0; i < output.length; i++) output[i] = (output[i] ?? 0) * volume;
  return new Uint8Array(writeSamples(output, bits).buffer);
}

/** What a recording says about itself and its speaker. */
export interface Recording {
  seconds: number;
  hertz: number;
  /** A number made from the samples: the same for the same recording. */
  content: number;
  notes: Record<string, string>;
  stretches: Stretch[];
  /** What is said, when the service knows the sound. */
  text: string | undefined;
}

/** A take the recording may be. */
export interface Known {
  path: string;
  text: string;
  seconds: number;
}

/** Below this two sounds only resemble each other, such as one text in two voices. */
const SAME = 0.93;

async function listen({ path, known = [] }: { path: string; known?: readonly Known[] }): Promise<Recording> {
  const file = await readFile(path);
  const content = createHash('sha256').update(file).digest().readUInt32LE(0);
  const wav = readWav(file);
  if (!wav) return { seconds: 0, hertz: 0, content, notes: {}, stretches: [], text: undefined };
  const samples = readSamples(samplesOf(file, wav), wav);
  return {
    seconds: samples.length / wav.sampleRate,
    hertz: pitchOf(samples, wav.sampleRate),
    content,
    notes: wav.notes,
    stretches: await findSpeech(samples, wav.sampleRate),
    text: wav.notes[TEXT_NOTE] || (await recognise(samples, wav.sampleRate, known)),
  };
}

/** A take played through a loudspeaker, cut or saved again has lost its notes, but not its course. */
async function recognise(samples: Float32Array, sampleRate: number, known: readonly Known[]) {
  const heard = courseOf(samples, sampleRate);
  const seconds = heard.loud.length / STEPS_PER_SECOND;
  let best: { text: string | undefined; score: number } = { text: undefined, score: SAME };
  for (const { path, text, seconds: length } of known) {
    if (length < seconds * 0.9 || length > seconds * 1.3 + 1) continue;
    const file = await readFile(path).catch(() => new Uint8Array());
    const wav = readWav(file);
    if (!wav) continue;
    const score = likeness(heard, courseOf(readSamples(samplesOf(file, wav), wav), wav.sampleRate));
    if (score > best.score) best = { text, score };
  }
  return best.text;
}

const samplesOf = (file: Uint8Array, { start, length }: WavFile) => file.subarray(start, start + length);

/** Writes the MP3 beside its WAV in one step, so that nobody reads half of it. */
async function encodeMp3({ from, to }: { from: string; to: string }): Promise<void> {
  const source = await readFile(from);
  const wav = readWav(source);
  if (!wav) throw new Error('The take is not a readable WAV file');
  const encoder = await createMp3Encoder();
  encoder.configure({ channels: 1, sampleRate: wav.sampleRate, bitrate: 128 });
  const draft = `${to}.new`;
  const target = await open(draft, 'w');
  try {
    const data = samplesOf(source, wav);
    const block = 1152 * 100 * wav.channels * (wav.bits / 8);
    for (let at = 0; at < data.length; at += block)
      await target.write(Uint8Array.from(encoder.encode([readSamples(data.subarray(at, at + block), wav)])));
    await target.write(Uint8Array.from(encoder.finalize()));
  } catch (error) {
    await target.close();
    await rm(draft, { force: true });
    throw error;
  }
  await target.close();
  await rename(draft, to);
}

async function inspect(path: string) {
  const file = await readFile(path);
  const wav = readWav(file);
  return wav && inspectSamples(readSamples(samplesOf(file, wav), wav), wav.sampleRate);
}

/** The cleaned recording as a WAV file; `undefined` for anything that is none. */
async function tidy(path: string): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const file = await readFile(path);
  const wav = readWav(file);
  if (!wav) return undefined;
  const samples = readSamples(samplesOf(file, wav), wav);
  const data = writeSamples(clean(samples, wav.sampleRate, await findSpeech(samples, wav.sampleRate)), 16);
  const { header, tail } = wavFrame(formatOf(16, wav.sampleRate), data.length, wav.notes);
  return Uint8Array.from(Buffer.concat([header, data, tail]));
}

export const tasks = { speak, listen, encodeMp3, inspect, tidy };
export type Tasks = typeof tasks;
