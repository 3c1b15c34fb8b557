/** Reading and writing WAV files, with the few text fields that let the service know its own takes again. */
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

/** Real files have a handful of parts. */
const MOST_CHUNKS = 1000;
const LONGEST_NOTES = 2 ** 20;

/** Gives up to so many bytes from a place in a file. */
export type ReadAt = (at: number, length: number) => Buffer;

/** `undefined` for anything that is not a WAV file with samples this service can read. */
export function readWav(file: Uint8Array): WavFile | undefined {
  const view = Buffer.from(file.buffer, file.byteOffset, file.byteLength);
  return findSamples(view.length, (at, length) => view.subarray(at, at + length));
}

export function findSamples(size: number, read: ReadAt): WavFile | undefined {
  const head = read(0, 12).toString('latin1');
  if (!head.startsWith('RIFF') || head.slice(8) !== 'WAVE') return undefined;
  let format: WavFormat | undefined;
  let data: { start: number; length: number } | undefined;
  const notes: Record<string, string> = {};
  for (let at = 12, chunks = 0; at + 8 <= size && chunks < MOST_CHUNKS; chunks++) {
    const chunk = read(at, 8);
    const id = chunk.toString('latin1', 0, 4);
    const start = at + 8;
    // Recorders that stream leave the length open; then the samples reach to the end of the file.
    const length = Math.min(chunk.readUInt32LE(4), size - start);
    if (id === 'fmt ' && length >= 16) format = readFormat(read(start, Math.min(length, 40)));
    if (id === 'data') data ??= { start, length };
    if (id === 'LIST' && length <= LONGEST_NOTES) {
      const list = read(start, length);
      if (list.toString('latin1', 0, 4) === 'INFO') Object.assign(notes, readNotes(list.subarray(4)));
    }
    at = start + length + (length % 2);
  }
  return format && data ? { ...format, ...data, notes } : undefined;
}

/** Beyond these a header is damaged, and believing it would cost gigabytes. */
const MOST_CHANNELS = 32;
export const RATES = { low: 4000, high: 384_000 };

function readFormat(chunk: Buffer): WavFormat | undefined {
  const plain = chunk.readUInt16LE(0);
  const code = plain === 0xfffe && chunk.length >= 26 ? chunk.readUInt16LE(24) : plain;
  const channels = chunk.readUInt16LE(2);
  const sampleRate = chunk.readUInt32LE(4);
  const bits = chunk.readUInt16LE(14);
  const known = code === 3 ? [32, 64].includes(bits) : code === 1 && [8, 16, 24, 32].includes(bits);
  const sound = channels > 0 && channels <= MOST_CHANNELS && sampleRate >= RATES.low && sampleRate <= RATES.high;
  return known && sound ? { channels, sampleRate, bits, float: code === 3 } : undefined;
}

function readNotes(list: Buffer) {
  const notes: Record<string, string> = {};
  for (let at = 0; at + 8 <= list.length;) {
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
