import { open } from 'node:fs/promises';
import { WAV_HEADER_SIZE } from '#shared/utils/wav-header.ts';
import type { SoundFile } from './sound-file.ts';
import { formatOf, wavFrame, writeSamples } from './wav.ts';

const PIECE_S = 30;

interface Span {
  start: number;
  end: number;
}

type Treatment = (samples: Float32Array) => Float32Array;

/** The loudest sample of a stretch, once it is treated. */
export function peakOf(sound: SoundFile, { start, end }: Span, treat: Treatment = (samples) => samples): number {
  let peak = 0;
  for (const { samples } of sound.pieces(PIECE_S, start, end))
    for (const sample of treat(samples)) peak = Math.max(peak, Math.abs(sample));
  return peak;
}

/** Writes a stretch as a file of its own, treated a piece at a time, with the notes of the first. */
export async function rewrite(sound: SoundFile, to: string, { start, end }: Span, treat: Treatment): Promise<void> {
  const target = await open(to, 'w');
  try {
    let length = 0;
    for (const { samples } of sound.pieces(PIECE_S, start, end)) {
      const data = writeSamples(treat(samples), 16);
      await target.write(data, 0, data.length, WAV_HEADER_SIZE + length);
      length += data.length;
    }
    const { header, tail } = wavFrame(formatOf(16, sound.sampleRate), length, sound.notes);
    await target.write(header, 0, header.length, 0);
    await target.write(tail, 0, tail.length, WAV_HEADER_SIZE + length);
  } finally {
    await target.close();
  }
}
