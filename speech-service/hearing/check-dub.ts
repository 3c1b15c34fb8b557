import { closest, courseOfClip } from './find-clip.ts';
import { courseOfFilm, STEPS_PER_SECOND } from './likeness.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { TEXT_NOTE } from '../sound/take-notes.ts';

export interface ExpectedClip {
  path: string;
  /** When its words begin in the film. */
  at: number;
}

export interface HeardClip {
  /** The words that are heard there; none when something drowns them. */
  text: string;
  start: number;
  seconds: number;
}

/** Music beneath and a neighbour's last word may change the sound so much. */
const AUDIBLE = 0.75;

/** Listens to a finished dub for the clips that it is made of. */
export const checkDub = ({ path, clips }: { path: string; clips: readonly ExpectedClip[] }) =>
  SoundFile.open(path, async (sound) => {
    const film = courseOfFilm(sound);
    const heard: (HeardClip | undefined)[] = [];
    for (const { path: clip, at } of clips) {
      const course = await courseOfClip(clip);
      const text = await SoundFile.open(clip, ({ notes }) => notes[TEXT_NOTE]).catch(() => undefined);
      const found = course && closest(film, course, Math.round(at * STEPS_PER_SECOND));
      heard.push(
        found && found.score > AUDIBLE
          ? {
              text: text ?? '',
              start: found.step / STEPS_PER_SECOND,
              seconds: course.loud.length / STEPS_PER_SECOND,
            }
          : undefined,
      );
    }
    return heard;
  });
