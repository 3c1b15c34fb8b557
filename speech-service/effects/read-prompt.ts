import { withoutDenied } from '../speech/denied.ts';
import { animals } from './animals.ts';
import { machines } from './machines.ts';
import { nature } from './nature.ts';
import { type Ground, GROUNDS, type Scene, type Sound } from './scene.ts';
import { things } from './things.ts';

const SOUNDS: readonly Sound[] = [...nature, ...animals, ...things, ...machines];
export const soundNames: readonly string[] = SOUNDS.map(({ name }) => name);

/** One sound of a scene, with what is said about it. */
export interface Layer extends Pick<Scene, 'pace' | 'weight' | 'times' | 'ground'> {
  sound: Sound;
  isFar: boolean;
  /** Which of the things that happen one after the other. */
  turn: number;
}

export interface Prompt {
  layers: Layer[];
  turns: number;
  /** What no sound is known for, as it was written. */
  unknown: string[];
  /** How large the room is that all of it is heard in, from 0 to 1. */
  room: number;
}

const NUMBERS = ['one|once|single', 'two|twice|double', 'three|thrice', 'four', 'five', 'six', 'seven', 'eight'];
const THEN = /\b(?:and )?then\b|\bfollowed by\b|\bafterwards\b|\bafter that\b/i;
/** What is said to be repeated stays together with that: "a slam, again and again". */
const CLAUSE =
  /[,.;:!?،؛؟，。；、।](?! (?:again and|over and|repeatedly)\b)|\band\b(?! (?:again|over)\b)|\bwith\b|\bwhile\b/i;
const REPEATED =
  /\b(again and again|over and over|repeated\w*|constant\w*|continu\w+|non-?stop|keeps?|(many|several) times)\b/;
const FAR = /\b(distant|distance|far|faint\w*|muffled|next door|next room)\b/;
const HALL = /\b(cave|church|cathedral|hall|tunnel|warehouse|echo\w*|empty|cellar|basement|stairwell)\b/;
/** What something else is done to or stands behind makes no sound of its own. */
const PLACE = /\b(?:on|at|against|behind|through|to|like)\s+(?:\S+\s+){0,3}$/;

const pick = (text: string, choices: readonly (readonly [RegExp, number])[]) =>
  choices.reduce((value, [words, factor]) => (words.test(text) ? value * factor : value), 1);

function timesIn(clause: string): number | undefined {
  const digits = /\b(\d{1,2})\b(?! ?(?:s|sec\w*|min\w*)\b)/.exec(clause)?.[1];
  if (digits) return Math.max(1, Number(digits));
  const at = NUMBERS.findIndex((words) => new RegExp(String.raw`\b(?:${words})\b`).test(clause));
  return at < 0 ? undefined : at + 1;
}

/** The sounds that a clause names. Of "fire engine" no fire is heard, but of a storm all that belongs to it. */
function soundsIn(clause: string): Sound[] {
  const found = SOUNDS.flatMap((sound) => {
    const match = sound.words.exec(clause);
    return match ? [{ sound, start: match.index, end: match.index + match[0].length }] : [];
  }).toSorted((a, b) => b.end - b.start - (a.end - a.start));
  const kept: typeof found = [];
  for (const one of found)
    if (
      kept.every(({ start, end }) => one.end <= start || one.start >= end || (one.start === start && one.end === end))
    )
      kept.push(one);
  const active = kept.filter(({ start }) => !PLACE.test(clause.slice(0, start)));
  return (active.length > 0 ? active : kept).map(({ sound }) => sound);
}

function soundLengthAt(words: readonly string[], at: number): number {
  const rest = words.slice(at).join(' ');
  const found = SOUNDS.map((sound) => sound.words.exec(rest)).filter((match) => match?.index === 0);
  return Math.max(0, ...found.map((match) => match![0].split(' ').length));
}

/** What is to be heard, by the words of a description. */
export function readPrompt(text: string): Prompt {
  const turns = text
    .normalize('NFC')
    .split(THEN)
    .map((turn) => withoutDenied(turn, soundLengthAt).kept);
  const unknown: string[] = [];
  const layers = turns.flatMap((part, turn) =>
    part.split(CLAUSE).flatMap((written) => {
      const clause = written.toLowerCase();
      const sounds = soundsIn(clause);
      if (sounds.length === 0 && /\p{L}/u.test(clause) && !HALL.test(clause)) unknown.push(written.trim());
      return sounds.map((sound) => ({
        sound,
        turn,
        isFar: FAR.test(clause),
        times:
          timesIn(clause) ?? (sound.several && !sound.several.test(clause) && !REPEATED.test(clause) ? 1 : undefined),
        ground: (Object.keys(GROUNDS) as Ground[]).find((ground) => GROUNDS[ground].test(clause)),
        pace: pick(clause, [
          [/\b(fast\w*|quick\w*|rapid\w*|hurr\w+|running|runs|gallop\w*)\b/, 1.5],
          [/\b(slow\w*|lazy|lazily)\b/, 0.65],
          [/\bmachine[ -]guns?\b/, 8],
        ]),
        weight: pick(clause, [
          [/\b(heavy|heavily|loud\w*|strong\w*|big|huge|massive|violent\w*|pouring)\b/, 1.5],
          [/\b(light\w*|soft\w*|gentl\w+|quiet\w*|small|tiny)\b/, 0.6],
        ]),
      }));
    }),
  );
  return { layers, turns: turns.length, unknown, room: HALL.test(turns.join(' ').toLowerCase()) ? 0.9 : 0 };
}
