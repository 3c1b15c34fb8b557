import { cutSpeech } from '../hearing/cut-speech.ts';
import type { Stretch } from '../hearing/detector.ts';
import type { SoundFile } from '../sound/sound-file.ts';
import { LONGEST_S } from './ports.ts';

/** In longer silences some models make words up. */
const LONGEST_PAUSE_S = 2;
/** Where nobody pauses, a cut may lie a second beside its place, on both sides. */
const WITHOUT_PAUSE_S = LONGEST_S - 2;

/** Joins the stretches in which somebody speaks to pieces that are as long as an engine hears at once. */
export function cutAtPauses(sound: SoundFile, speech: readonly Stretch[]): Stretch[] {
  const pieces: Stretch[] = [];
  for (const { start, end } of speech.flatMap((stretch) => cutSpeech(sound, stretch, WITHOUT_PAUSE_S))) {
    const last = pieces.at(-1);
    if (last && end - last.start <= LONGEST_S && start - last.end <= LONGEST_PAUSE_S) last.end = end;
    else pieces.push({ start, end });
  }
  return pieces;
}
