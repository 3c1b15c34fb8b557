import type { SoundFile } from './sound-file.ts';
import { shortened } from './take-notes.ts';
import { writeSamples } from './wav.ts';
import { writeWavPieces } from './wav-pieces.ts';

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
export function rewrite(sound: SoundFile, to: string, { start, end }: Span, treat: Treatment): Promise<void> {
  const { sampleRate, seconds } = sound;
  const notes = shortened(sound.notes, seconds - (end - start));
  return writeWavPieces(to, { sampleRate, notes }, async (add) => {
    for (const { samples } of sound.pieces(PIECE_S, start, end)) await add(writeSamples(treat(samples), 16));
  });
}
