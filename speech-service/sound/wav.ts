/** Reading and writing WAV files, with the few text fields that let the service know its own takes again. */
import { type ReadAt, readWavFormat, wavChunks } from '#shared/utils/wav-chunks.ts';
import { type WavFormat, wavHeader } from '#shared/utils/wav-header.ts';

export type Bits = 16 | 24 | 32;

export interface WavFile extends WavFormat {
  /** Where the samples are in the file. */
  start: number;
  length: number;
  /** Text fields of the file by their four-letter names. */
  notes: Record<string, string>;
}

/** 32 bits are written as floating point, as audio editors expect. */
export const formatOf = (bits: Bits, sampleRate: number): WavFormat => ({
  channels: 1,
  sampleRate,
  bits,
  float: bits === 32,
});

/** Everything before and after the samples of a file. */
export function wavFrame(format: WavFormat, dataLength: number, notes: Record<string, string> = {}) {
  const tail = Buffer.concat([Buffer.alloc(dataLength % 2), noteChunk(notes)]);
  return { header: Buffer.from(wavHeader(format, dataLength, tail.length).buffer), tail };
}

function noteChunk(notes: Record<string, string>) {
  const entries = Object.entries(notes).map(([name, text]) => {
    const value = Buffer.from(`${text}\0`);
    const head = Buffer.alloc(8);
    head.write(name, 0);
    head.writeUInt32LE(value.length, 4);
    return Buffer.concat([head, value, Buffer.alloc(value.length % 2)]);
  });
  if (entries.length === 0) return Buffer.alloc(0);
  const body = Buffer.concat([Buffer.from('INFO'), ...entries]);
  const head = Buffer.alloc(8);
  head.write('LIST', 0);
  head.writeUInt32LE(body.length, 4);
  return Buffer.concat([head, body]);
}

const LONGEST_NOTES = 2 ** 20;
const PART_NAME = /^[ -~]{4}$/;

/** `undefined` for anything that is not a WAV file with samples this service can read. */
export function readWav(file: Uint8Array): WavFile | undefined {
  return findSamples(file.length, (at, length) => file.subarray(at, at + length));
}

export function findSamples(size: number, read: ReadAt): WavFile | undefined {
  let format: WavFormat | undefined;
  let data: { start: number; length: number } | undefined;
  const notes: Record<string, string> = {};
  for (const chunk of wavChunks(read)) {
    const { name, start } = chunk;
    // A recorder that died has left the length at zero. What follows are samples, unless it has the name of another part.
    if (data?.length === 0 && !PART_NAME.test(name)) {
      data.length = size - data.start;
      break;
    }
    // Recorders that stream leave the length open; then the samples reach to the end of the file.
    const length = Math.min(chunk.length, size - start);
    if (name === 'fmt ') format = readWavFormat(read, chunk);
    if (name === 'data') data ??= { start, length };
    if (name === 'LIST' && length <= LONGEST_NOTES) Object.assign(notes, readNotes(read(start, length)));
  }
  return format && isReadable(format) && data ? { ...format, ...data, notes } : undefined;
}

/** Beyond these a header is damaged, and believing it would cost gigabytes. */
const MOST_CHANNELS = 32;
export const RATES = { low: 4000, high: 384_000 };

const isReadable = ({ channels, sampleRate, bits, float }: WavFormat) =>
  (float ? [32, 64] : [8, 16, 24, 32]).includes(bits) &&
  channels <= MOST_CHANNELS &&
  sampleRate >= RATES.low &&
  sampleRate <= RATES.high;

function readNotes(chunk: Uint8Array) {
  const list = Buffer.from(chunk.buffer, chunk.byteOffset, chunk.length);
  const notes: Record<string, string> = {};
  if (list.toString('latin1', 0, 4) !== 'INFO') return notes;
  for (let at = 4; at + 8 <= list.length;) {
    const length = list.readUInt32LE(at + 4);
    notes[list.toString('latin1', at, at + 4)] = list.toString('utf8', at + 8, at + 8 + length).replace(/\0.*$/s, '');
    at += 8 + length + (length % 2);
  }
  return notes;
}

/** The samples of one stretch, mixed to one channel, from -1 to 1. */
export function readSamples(data: Uint8Array, { channels, bits, float }: WavFormat): Float32Array<ArrayBuffer> {
  const view = Buffer.from(data.buffer, data.byteOffset, data.byteLength);
  const width = bits / 8;
  const read = float
    ? (at: number) => (bits === 64 ? view.readDoubleLE(at) : view.readFloatLE(at))
    : bits === 8
      ? (at: number) => view.readUInt8(at) / 128 - 1
      : (at: number) => view.readIntLE(at, width) / 2 ** (bits - 1);
  const samples = new Float32Array(Math.floor(view.length / width / channels));
  for (let i = 0, at = 0; i < samples.length; i++) {
    let sum = 0;
    for (let channel = 0; channel < channels; channel++, at += width) sum += read(at);
    samples[i] = sum / channels;
  }
  return samples;
}

export function writeSamples(samples: Float32Array, bits: Bits): Buffer<ArrayBuffer> {
  const width = bits / 8;
  const data = Buffer.from(new ArrayBuffer(samples.length * width));
  const top = 2 ** (bits - 1) - 1;
  for (let i = 0; i < samples.length; i++) {
    const sample = Math.max(-1, Math.min(1, samples[i] ?? 0));
    if (bits === 32) data.writeFloatLE(sample, i * 4);
    else data.writeIntLE(Math.round(sample * top), i * width, width);
  }
  return data;
}
