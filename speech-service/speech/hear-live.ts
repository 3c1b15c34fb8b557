import { findSpeech, type Stretch } from './detector.ts';
import { beginnings, closest, courseOfTake, findTakes, type Known, SAME } from './find-takes.ts';
import { type Course, courseOfFilm, STEPS_PER_SECOND } from './likeness.ts';
import { SoundFile } from './sound-file.ts';
import type { SpokenLine } from './spread-text.ts';
import { wordsUntil } from './words-until.ts';

/** So long after the last word nothing of a sentence is still to come. */
const REST_S = 0.5;
/** A beginning that is shorter resembles too many takes. */
const TELLING_S = 0.8;
/** Who has spoken for so long, and not like the beginning of any take, says none. */
const DECIDED_S = 3;
/** What noise leaves of the likeness is more, and two different sentences have less. */
const RESEMBLING = 0.5;

export interface LiveQuestion {
  path: string;
  known: readonly Known[];
  /** Nobody speaks on after this sound. */
  ended: boolean;
}

export interface LiveAnswer {
  /** What has been said to its end. */
  settled: SpokenLine[];
  /** The words so far of who is still speaking. */
  partial: string;
  /** Nothing more can be learnt from the sound before this second. */
  upTo: number;
  /** Where somebody spoke, and the words are unknown. */
  missed: Stretch[];
}

/** What is said in a sound that is still growing. */
export const hearLive = ({ path, known, ended }: LiveQuestion): Promise<LiveAnswer | undefined> =>
  SoundFile.open(path, async (sound) => {
    const now = sound.seconds;
    const speech = await findSpeech(sound);
    const answer: LiveAnswer = { settled: [], partial: '', upTo: Math.max(0, now - REST_S), missed: [] };
    const takes = await findTakes(sound, speech, known);
    const film = courseOfFilm(sound);
    let heardTo = 0;
    for (const [i, stretch] of speech.entries()) {
      if (stretch.end < heardTo + REST_S) continue;
      const isOver = ended || i < speech.length - 1 || now - stretch.end >= REST_S;
      const take = takes.find(({ start, end }) => start < stretch.end && end > stretch.start);
      const { text } = (take && known[take.take]) ?? {};
      const begun = text === undefined ? await closestBeginning(film, stretch, known) : undefined;
      const line = text === undefined ? begun && begun.score >= SAME && begun.line : { ...stretch, ...take, text };
      // A take may have pauses of its own: what only begins like it can still go on.
      const isWhole = text !== undefined && (ended || now - take!.end >= REST_S || i < speech.length - 1);
      if (line && (isWhole || ended)) {
        answer.settled.push({ start: line.start, end: line.end, text: line.text });
        heardTo = line.end;
      } else if (line || (!isOver && (stretch.end - stretch.start < DECIDED_S || begun))) {
        answer.partial = line ? line.text : '';
        answer.upTo = Math.max(heardTo, stretch.start - REST_S);
        return answer;
      } else {
        answer.missed.push({ start: stretch.start, end: stretch.end });
        heardTo = stretch.end;
      }
    }
    answer.upTo = Math.max(answer.upTo, heardTo);
    return answer;
  });

/** The words so far, if somebody says what the take says whose beginning this resembles most. */
async function closestBeginning(film: Course, stretch: Stretch, known: readonly Known[]) {
  let best: { score: number; line: SpokenLine } | undefined;
  for (const { path, text } of known) {
    const take = await courseOfTake(path);
    if (!take) continue;
    for (const place of beginnings(film, stretch)) {
      const steps = film.loud.length - place;
      // One that would be over by now has been looked for as a whole.
      if (steps < TELLING_S * STEPS_PER_SECOND || steps >= take.loud.length) continue;
      const begun = { loud: take.loud.subarray(0, steps), bright: take.bright.subarray(0, steps) };
      const { score } = closest(film, begun, place);
      if (score < (best?.score ?? RESEMBLING)) continue;
      best = { score, line: { ...stretch, text: wordsUntil(text, steps / take.loud.length) } };
    }
  }
  return best;
}
