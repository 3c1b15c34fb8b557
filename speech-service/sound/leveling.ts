import { peakOf, rewrite } from './rewrite.ts';
import { SoundFile } from './sound-file.ts';

const QUIET = 0.004;
/** The level is followed over about a word. */
const FOLLOW_S = 0.25;
const WANTED = 0.1;
const MOST = { up: 1.8, down: 0.6 };

/** Brings quiet and loud words nearer to each other, in one piece of a sound after the other. */
export function leveler(sampleRate: number) {
  const share = 1 / (FOLLOW_S * sampleRate);
  let energy = WANTED * WANTED;
  return (samples: Float32Array): Float32Array => {
    for (let i = 0; i < samples.length; i++) {
      const sample = samples[i]!;
      // Pauses do not count: the next word would come in too loud.
      if (Math.abs(sample) > QUIET) energy += (sample * sample - energy) * share;
      samples[i] = sample * Math.min(MOST.up, Math.max(MOST.down, Math.sqrt(WANTED / Math.sqrt(energy))));
    }
    return samples;
  };
}

/** Writes speech anew at an even loudness, whose peak is the wanted one; tells whether it could be read. */
export async function level({ from, to, peakDb }: { from: string; to: string; peakDb: number }): Promise<boolean> {
  const done = await SoundFile.open(from, async (sound) => {
    const span = { start: 0, end: sound.seconds };
    const peak = peakOf(sound, span, leveler(sound.sampleRate));
    const gain = peak > QUIET ? 10 ** (peakDb / 20) / peak : 1;
    const even = leveler(sound.sampleRate);
    await rewrite(sound, to, span, (samples) => even(samples).map((sample) => sample * gain));
    return true;
  });
  return done === true;
}
