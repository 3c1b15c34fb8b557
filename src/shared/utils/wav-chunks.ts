import type { WavFormat } from './wav-header.ts';

/** Gives up to so many bytes from a place in a file. */
export type ReadAt = (at: number, length: number) => Uint8Array;

export interface WavChunk {
  name: string;
  /** Where its body begins. */
  start: number;
  /** As its head says: a file that was never finished can have less. */
  length: number;
}

const HEAD = 8;
/** Real files have a handful. */
const MOST_CHUNKS = 1000;

const textOf = (bytes: Uint8Array) => String.fromCharCode(...bytes);

/** What a WAV file consists of, as far as it can be read; nothing for any other file. */
export function* wavChunks(read: ReadAt): Generator<WavChunk> {
  const type = textOf(read(0, 12));
  if (!type.startsWith('RIFF') || type.slice(8) !== 'WAVE') return;
  for (let at = 12, count = 0; count < MOST_CHUNKS; count++) {
    const head = read(at, HEAD);
    if (head.length < HEAD) return;
    const start = at + HEAD;
    const length = new DataView(head.buffer, head.byteOffset).getUint32(4, true);
    yield { name: textOf(head.subarray(0, 4)), start, length };
    // A body of odd length is followed by one byte of padding.
    at = start + length + (length % 2);
  }
}

const PCM = 1;
const FLOAT = 3;
const EXTENSIBLE = 0xfffe;
/** Of the longest form. */
const FORMAT_LENGTH = 40;

/** What the chunk "fmt " says of the samples; undefined for any but plain ones. */
export function readWavFormat(read: ReadAt, { start, length }: WavChunk): WavFormat | undefined {
  const wanted = Math.min(length, FORMAT_LENGTH);
  const body = read(start, wanted);
  if (wanted < 16 || body.length < wanted) return undefined;
  const view = new DataView(body.buffer, body.byteOffset, body.length);
  const given = view.getUint16(0, true);
  // The extensible form says "extensible" there and the real code further on.
  const code = given === EXTENSIBLE && wanted >= 26 ? view.getUint16(24, true) : given;
  const channels = view.getUint16(2, true);
  const sampleRate = view.getUint32(4, true);
  const bits = view.getUint16(14, true);
  const isPlain = (code === PCM || code === FLOAT) && channels > 0 && sampleRate > 0 && bits > 0;
  return isPlain ? { channels, sampleRate, bits, float: code === FLOAT } : undefined;
}
