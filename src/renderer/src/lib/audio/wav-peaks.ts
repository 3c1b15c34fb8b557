import { findWavChunk, readWavInfo, type WavInfo } from './wav-info.ts';

const HEAD_BYTES = 65_536;
/** Of sound, looked at in one go: a few milliseconds' work, between which the page can draw. */
const PIECE_BYTES = 4 * 1024 * 1024;

/** The samples as numbers, and how large they can get. */
function readSamples(
  piece: ArrayBuffer,
  { bits, encoding }: WavInfo,
): [samples: ArrayLike<number>, full: number] | null {
  if (encoding === 'float') return bits === 32 ? [new Float32Array(piece), 1] : null;
  if (bits === 16) return [new Int16Array(piece), 2 ** 15];
  if (bits === 32) return [new Int32Array(piece), 2 ** 31];
  if (bits !== 24) return null;
  const bytes = new DataView(piece);
  // The lowest byte is far below what can be drawn.
  return [Int16Array.from({ length: piece.byteLength / 3 }, (_, at) => bytes.getInt16(3 * at + 1, true)), 2 ** 15];
}

/**
 * The loudness along a plain recording, read from its samples as they stand: decoding a long one takes seconds. Null
 * for everything else.
 */
export async function readWavPeaks(file: Blob, most: number, signal: AbortSignal) {
  const head = await file.slice(0, HEAD_BYTES).arrayBuffer();
  const info = readWavInfo(head);
  const sound = info && findWavChunk(head, 'data');
  if (!sound) return null;
  const { channels, sampleRate, bits } = info;
  const frameBytes = (channels * bits) / 8;
  // A file that was never finished promises more than it has, or nothing.
  const frames = Math.floor(Math.min(sound.length || Infinity, file.size - sound.start) / frameBytes);
  const peaks = new Float32Array(Math.min(most, frames));
  const framesPerPiece = Math.floor(PIECE_BYTES / frameBytes);
  for (let first = 0; first < frames; first += framesPerPiece) {
    const count = Math.min(framesPerPiece, frames - first);
    const from = sound.start + first * frameBytes;
    const read = readSamples(await file.slice(from, from + count * frameBytes).arrayBuffer(), info);
    signal.throwIfAborted();
    if (!read) return null;
    const [samples, full] = read;
    for (let at = 0; at < samples.length; at++) {
      const place = Math.floor(((first + Math.floor(at / channels)) * peaks.length) / frames);
      const loudness = Math.abs(samples[at]!) / full;
      if (loudness > peaks[place]!) peaks[place] = loudness;
    }
  }
  return { peaks, duration: frames / sampleRate };
}
