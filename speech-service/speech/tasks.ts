import { createHash } from 'node:crypto';
import { open, readFile } from 'node:fs/promises';
import { createMp3Encoder } from 'wasm-media-encoders';
import { readEpub } from '../documents/epub.ts';
import { replaceWhole } from '../state/draft.ts';
import { clean } from './cleaning.ts';
import { findSpeech, type Stretch } from './detector.ts';
import { courseOf, likeness, STEPS_PER_SECOND } from './likeness.ts';
import { readMp3Notes, writeMp3Notes } from './mp3-notes.ts';
import { inspectSamples } from './quality.ts';
import { amplify, evenGain, pitchOf, resample } from './sound.ts';
import { compile, synthesize } from './synthesizer.ts';
import { type Voice, TEXT_NOTE } from './voice.ts';
import { type Bits, formatOf, readSamples, readWav, type WavFile, wavFrame, writeSamples } from './wav.ts';

/** The heavy work. All of it runs in the worker thread, so that the service answers while it speaks. */

export const OUTPUT_RATE = 24_000;
const MP3_KBPS = 128;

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
  amplify(output, mastered ? volume * evenGain(output) : volume);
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
  if (!wav) {
    // The sound of an MP3 stays closed to this service, but its own takes say what they are.
    const { notes, start } = readMp3Notes(file);
    const text = notes[TEXT_NOTE];
    const seconds = text ? (file.length - start) / (MP3_KBPS * 125) : 0;
    return { seconds, hertz: 0, content, notes, stretches: [], text };
  }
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

/** Writes the MP3 of a take beside its WAV. */
async function encodeMp3({ from, to }: { from: string; to: string }): Promise<void> {
  const source = await readFile(from);
  const wav = readWav(source);
  if (!wav) throw new Error('The take is not a readable WAV file');
  const encoder = await createMp3Encoder();
  encoder.configure({ channels: 1, sampleRate: wav.sampleRate, bitrate: MP3_KBPS });
  const data = samplesOf(source, wav);
  const block = 1152 * 100 * wav.channels * (wav.bits / 8);
  await replaceWhole(to, async (draft) => {
    const target = await open(draft, 'w');
    try {
      await target.write(writeMp3Notes(wav.notes));
      for (let at = 0; at < data.length; at += block)
        await target.write(Uint8Array.from(encoder.encode([readSamples(data.subarray(at, at + block), wav)])));
      await target.write(Uint8Array.from(encoder.finalize()));
    } finally {
      await target.close();
    }
  });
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

/** Gets the synthesizer ready, so that the first take does not wait for it. */
async function warm() {
  await compile();
}

const readBook = async (path: string) => readEpub(await readFile(path));

export const tasks = { speak, listen, encodeMp3, inspect, tidy, readBook, warm };
export type Tasks = typeof tasks;
