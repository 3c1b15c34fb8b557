import type { Stretch } from './detector.ts';
import { type Course, courseOf, courseOfFilm, likenessAt, STEPS_PER_SECOND } from './likeness.ts';
import { SoundFile } from './sound-file.ts';

/** A take that a recording may be or hold. */
export interface Known {
  path: string;
  text: string;
  seconds: number;
}

export interface FoundTake extends Stretch {
  /** Its place in the list of those that are known. */
  take: number;
}

/** Below this two sounds only resemble each other, such as one text in two voices. */
export const SAME = 0.93;
/** A take begins where speech is found, give or take so many steps. */
const SHIFT = 40;
/** Every fourth step is looked at first. Two steps beside its place the same sound still resembles itself this much. */
const STRIDE = 4;
const PROMISING = 0.5;
/** A word alone resembles too many others. */
const SHORTEST = 30;
/** Of two takes of which one begins like the other, the longer one tells more. */
const LONGER = 1.15;

/** Where a film's speech is that of takes which are known, in order. */
export async function findTakes(sound: SoundFile, speech: readonly Stretch[], known: readonly Known[]) {
  const found: FoundTake[] = [];
  if (known.length === 0 || speech.length === 0) return found;
  const film = courseOfFilm(sound);
  const courses = await Promise.all(known.map(({ path }) => courseOfTake(path)));
  for (const stretch of speech) {
    if (stretch.start < (found.at(-1)?.end ?? 0) - 0.2) continue;
    const places = beginnings(film, stretch);
    let best: { take: number; step: number; score: number; length: number } | undefined;
    for (const [take, course] of courses.entries()) {
      const length = course?.loud.length ?? 0;
      if (!course || length < SHORTEST) continue;
      const [{ step, score }] = places
        .map((place) => closest(film, course, place))
        .toSorted((one, other) => other.score - one.score) as [Place];
      if (score < SAME) continue;
      const longer = length / (best?.length ?? length);
      if (!best || longer > LONGER || (longer * LONGER > 1 && score > best.score)) best = { take, step, score, length };
    }
    if (!best) continue;
    const { take, step, length } = best;
    found.push({ take, start: step / STEPS_PER_SECOND, end: (step + length) / STEPS_PER_SECOND });
  }
  return found;
}

/** So much quieter than the loudest moment, in powers of ten, nobody speaks yet. */
const QUIET = 2;

/** Where words may begin: after silence the noise of the room is taken for speech, too. */
export function beginnings({ loud }: Course, { start, end }: Stretch): number[] {
  const first = Math.round(start * STEPS_PER_SECOND);
  const heard = loud.subarray(first, Math.round(end * STEPS_PER_SECOND));
  const floor = heard.reduce((highest, level) => Math.max(highest, level), -Infinity) - QUIET;
  const noise = heard.findIndex((level) => level > floor);
  return noise > SHIFT / 2 ? [first, first + noise] : [first];
}

/** The newest are asked for again and again while somebody speaks. */
const REMEMBERED = 400;
const courses = new Map<string, Promise<Course | undefined>>();

/** A take never changes once it is written. */
export function courseOfTake(path: string): Promise<Course | undefined> {
  let course = courses.get(path);
  courses.delete(path);
  course ??= SoundFile.open(path, (take) => courseOf(take.read(), take.sampleRate)).catch(() => undefined);
  courses.set(path, course);
  if (courses.size > REMEMBERED) courses.delete(courses.keys().next().value!);
  return course;
}

interface Place {
  step: number;
  score: number;
}

/** Where around a step a film sounds most like a take, and how much. */
export function closest(film: Course, take: Course, around: number): Place {
  let best = { step: around, score: 0 };
  const look = (step: number) => {
    if (step < 0 || step + take.loud.length > film.loud.length + SHIFT) return;
    const score = likenessAt(film, take, step);
    if (score > best.score) best = { step, score };
  };
  for (let shift = -SHIFT; shift <= SHIFT; shift += STRIDE) look(around + shift);
  if (best.score < PROMISING) return best;
  const { step } = best;
  for (let shift = 1 - STRIDE; shift < STRIDE; shift++) look(step + shift);
  return best;
}
