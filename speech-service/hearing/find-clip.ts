import { type Course, courseOf, likenessAt } from './likeness.ts';
import { SoundFile } from '../sound/sound-file.ts';

/** A clip begins where it is expected, give or take so many steps. */
const SHIFT = 40;
/** Every fourth step is looked at first. Two steps beside its place the same sound still resembles itself this much. */
const STRIDE = 4;
const PROMISING = 0.5;

/** A dub is checked again and again while it is worked on. */
const REMEMBERED = 400;
const courses = new Map<string, Promise<Course | undefined>>();

/** A clip never changes once it is written. */
export function courseOfClip(path: string): Promise<Course | undefined> {
  let course = courses.get(path);
  courses.delete(path);
  course ??= SoundFile.open(path, (clip) => courseOf(clip.read(), clip.sampleRate)).catch(() => undefined);
  courses.set(path, course);
  if (courses.size > REMEMBERED) courses.delete(courses.keys().next().value!);
  return course;
}

interface Place {
  step: number;
  score: number;
}

/** Where around a step a film sounds most like a clip, and how much. */
export function closest(film: Course, clip: Course, around: number): Place {
  let best = { step: around, score: 0 };
  const look = (step: number) => {
    if (step < 0 || step + clip.loud.length > film.loud.length + SHIFT) return;
    const score = likenessAt(film, clip, step);
    if (score > best.score) best = { step, score };
  };
  for (let shift = -SHIFT; shift <= SHIFT; shift += STRIDE) look(around + shift);
  if (best.score < PROMISING) return best;
  const { step } = best;
  for (let shift = 1 - STRIDE; shift < STRIDE; shift++) look(step + shift);
  return best;
}
