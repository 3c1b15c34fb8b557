import { findSpeech } from './detector.ts';
import { removeNoise } from '../sound/noise.ts';
import { peakOf, rewrite } from '../sound/rewrite.ts';
import { SoundFile } from '../sound/sound-file.ts';

const MARGIN_S = 0.2;
const PEAK = 0.7;
/** Near silence would only become loud noise. */
const SILENCE = 0.01;

/** Writes a recording anew, without noise and the silence around the speech, at an even level; tells whether it could be read. */
export async function clean({ from, to }: { from: string; to: string }): Promise<boolean> {
  const done = await SoundFile.open(from, async (sound) => {
    const stretches = await findSpeech(sound);
    const span = {
      start: Math.max(0, (stretches[0]?.start ?? 0) - MARGIN_S),
      end: Math.min(sound.seconds, (stretches.at(-1)?.end ?? sound.seconds) + MARGIN_S),
    };
    const peak = peakOf(sound, span);
    const gain = peak > SILENCE ? PEAK / peak : 1;
    await rewrite(sound, to, span, (samples) => removeNoise(samples).map((sample) => sample * gain));
    return true;
  });
  return done === true;
}
