/*
 * Cleans a recording in two passes over the same stretch: the first finds the loudest sample, the
 * second removes noise, scales and writes piece by piece. The stretch runs from the first speech
 * found to the last, with a margin on both sides, so pauses in between stay.
 */
import { open } from 'node:fs/promises';
import { findSpeech } from './detector.ts';
import { removeNoise } from './noise.ts';
import { SoundFile } from './sound-file.ts';
import { formatOf, HEADER_SIZE, wavFrame, writeSamples } from './wav.ts';

const MARGIN_S = 0.2;
const PIECE_S = 30;
const PEAK = 0.7;
/** Near silence would only become loud noise. */
const SILENCE = 0.01;

/** Writes a recording anew, without noise and the silence around the speech, at an even level; tells whether it could be read. */
export async function clean({ from, to }: { from: string; to: string }): Promise<boolean> {
  const done = await SoundFile.open(from, async (sound) => {
    const { sampleRate, notes } = sound;
    const stretches = await findSpeech(sound);
    // Where no speech is found, both fallbacks apply and the whole recording is kept.
    const start = Math.max(0, (stretches[0]?.start ?? 0) - MARGIN_S);
    const end = Math.min(sound.seconds, (stretches.at(-1)?.end ?? sound.seconds) + MARGIN_S);
    let peak = 0;
    for (const { samples } of sound.pieces(PIECE_S, start, end))
      for (const sample of samples) peak = Math.max(peak, Math.abs(sample));
    // A peak of 0.35 gives a gain of 2, one of 0.9 about 0.78.
    const gain = peak > SILENCE ? PEAK / peak : 1;
    const target = await open(to, 'w');
    try {
      let length = 0;
      for (const { samples } of sound.pieces(PIECE_S, start, end)) {
        const data = writeSamples(
          removeNoise(samples).map((sample) => sample * gain),
          16,
        );
        await target.write(data, 0, data.length, HEADER_SIZE + length);
        length += data.length;
      }
      // The header depends on the final length, so it is written last, into the room left for it
      // at the start.
      const { header, tail } = wavFrame(formatOf(16, sampleRate), length, notes);
      await target.write(header, 0, header.length, 0);
      await target.write(tail, 0, tail.length, HEADER_SIZE + length);
    } finally {
      await target.close();
    }
    return true;
  });
  return done === true;
}
