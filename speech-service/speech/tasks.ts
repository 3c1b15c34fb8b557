import { createHash } from 'node:crypto';
import { open, readFile, rename, rm } from 'node:fs/promises';
import { createMp3Encoder } from 'wasm-media-encoders';
import { findSpeech, type Stretch } from './detector.ts';
import { inspectSamples } from './quality.ts';
import { master, pitchOf, resample } from './sound.ts';
import { synthesize } from './synthesizer.ts';
import type { Voice } from './voice.ts';
import { type Bits, readSamples, readWav, type WavFile, writeSamples } from './wav.ts';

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
}

async function listen(path: string): Promise<Recording> {
  const file = await readFile(path);
  const content = createHash('sha256').update(file).digest().readUInt32LE(0);
  const wav = readWav(file);
  if (!wav) return { seconds: 0, hertz: 0, content, notes: {}, stretches: [] };
  const samples = readSamples(samplesOf(file, wav), wav);
  return {
    seconds: samples.length / wav.sampleRate,
    hertz: pitchOf(samples, wav.sampleRate),
    content,
    notes: wav.notes,
    stretches: await findSpeech(samples, wav.sampleRate),
  };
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

export const tasks = { speak, listen, encodeMp3, inspect };
export type Tasks = typeof tasks;
