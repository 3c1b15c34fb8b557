import type { Stretch } from './detector.ts';
import type { SoundFile } from '../sound/sound-file.ts';
import type { Speaker } from '../speech/speaker.ts';
import { differenceOf, type Timbre, timbreOf } from './timbre.ts';
import { numberInOrder } from './who-speaks.ts';

/** So much of a stretch tells whose voice it is. */
const SAMPLE_S = 8;
/** A shorter one doesn't tell of a new voice, but mostly which of the known ones it is. */
const LEAST_S = { new: 1, known: 0.3 };
/** Two voices of one person differ less on the average, and two people more. Measured with recordings of a dozen people. */
const SAME = 2;
/** The comparison of all with all grows with the square of their number. */
const MOST_COMPARED = 1000;

/** For each stretch of speech the number of its speaker, in the order in which they are first heard; `most` if told so. */
export function tellSpeakersApart(
  sound: Pick<SoundFile, 'read' | 'sampleRate'>,
  stretches: readonly Stretch[],
  most = Infinity,
): number[] {
  const heard = stretches.map(({ start, end }) => {
    const seconds = Math.min(end - start, SAMPLE_S);
    return { seconds, timbre: timbreOf(sound.read(start, start + seconds), sound.sampleRate) };
  });
  const compared = heard
    .filter(({ seconds }) => seconds >= LEAST_S.new)
    .toSorted((one, other) => other.seconds - one.seconds)
    .slice(0, MOST_COMPARED)
    .map(({ timbre }) => timbre);
  const people = groupAlike(compared, most);
  let last = 0;
  const numbers = heard.map(({ seconds, timbre }) => {
    if (people.length < 2 || seconds < LEAST_S.known) return last;
    const known = people.findIndex((person) => person.includes(timbre));
    return (last = known < 0 ? nearest(people, timbre) : known);
  });
  return numberInOrder(numbers);
}

/** Joins the two groups that are most alike on the average, again and again, while they may be one person. */
function groupAlike(voices: readonly Timbre[], most: number): Timbre[][] {
  const groups = voices.map((voice) => [voice]);
  const moments = voices.map((voice) => voice.moments);
  const differences = voices.map((one, i) =>
    Float64Array.from(voices, (other, j) => (j < i ? differenceOf(one, other) : 0)),
  );
  for (const [i, row] of differences.entries()) for (let j = 0; j < i; j++) differences[j]![i] = row[j]!;
  const left = voices.map((_, i) => i);
  while (left.length > 1) {
    let best = { one: 0, other: 0, difference: Infinity };
    for (const one of left)
      for (const other of left) {
        if (other >= one) break;
        const difference = differences[one]![other]!;
        if (difference < best.difference) best = { one, other, difference };
      }
    if (best.difference > SAME && left.length <= most) break;
    const { one, other } = best;
    const [weight, otherWeight] = [moments[one]!, moments[other]!];
    for (const third of left) {
      const joined = weight * differences[one]![third]! + otherWeight * differences[other]![third]!;
      differences[other]![third] = differences[third]![other] = joined / (weight + otherWeight);
    }
    moments[other] = weight + otherWeight;
    groups[other]!.push(...groups[one]!);
    left.splice(left.indexOf(one), 1);
  }
  return left.map((i) => groups[i]!);
}

function nearest(people: readonly Timbre[][], voice: Timbre): number {
  const differences = people.map((person) => {
    const moments = person.reduce((sum, other) => sum + other.moments, 0);
    return person.reduce((sum, other) => sum + other.moments * differenceOf(voice, other), 0) / moments;
  });
  return differences.indexOf(Math.min(...differences));
}

/** Nobody speaks so much higher on another day, and even less with another mouth. */
const OTHER_OCTAVES = { sameTract: 0.6, otherTract: 0.4 };

/** Whether two recordings can hardly be of one person. Whispered ones don't tell. */
export function differClearly(one: Speaker, other: Speaker): boolean {
  const apart = Math.abs(Math.log2(one.hertz / other.hertz));
  const most = one.longTract === other.longTract ? OTHER_OCTAVES.sameTract : OTHER_OCTAVES.otherTract;
  return Number.isFinite(apart) && apart > most;
}
