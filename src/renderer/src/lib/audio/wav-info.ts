import { readWavFormat, wavChunks, type ReadAt } from '#shared/utils/wav-chunks.ts';

export interface WavInfo {
  channels: number;
  /** In Hz. */
  sampleRate: number;
  bits: number;
  encoding: 'PCM' | 'float';
}

const readerOf =
  (buffer: ArrayBuffer): ReadAt =>
  (at, length) =>
    new Uint8Array(buffer).subarray(at, at + length);

export const findWavChunk = (head: ArrayBuffer, wanted: 'fmt ' | 'data') =>
  [...wavChunks(readerOf(head))].find(({ name }) => name === wanted);

/** The facts at the head of a WAV file, read without touching its sound; null when they aren't there. */
export function readWavInfo(head: ArrayBuffer): WavInfo | null {
  const chunk = findWavChunk(head, 'fmt ');
  const format = chunk && readWavFormat(readerOf(head), chunk);
  if (!format) return null;
  const { float, ...facts } = format;
  return { ...facts, encoding: float ? 'float' : 'PCM' };
}

const HEAD_BYTES = 4096;

/** About how long a WAV file plays, told by its head and its size. */
export async function readWavSeconds(file: Blob): Promise<number | undefined> {
  const info = readWavInfo(await file.slice(0, HEAD_BYTES).arrayBuffer());
  return info ? file.size / ((info.sampleRate * info.channels * info.bits) / 8) : undefined;
}
