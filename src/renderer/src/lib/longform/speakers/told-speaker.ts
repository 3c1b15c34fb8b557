import { wordsIn } from '#shared/utils/listed-words.ts';
import { isCapital } from './named-person.ts';
import type { IsName } from './names-in.ts';
import type { Genders, GenderWords } from './genders.ts';
import { SUBJECT_NAME } from './name-patterns.ts';
import { readTelling, type Telling } from './telling-words.ts';

/** What a language tells its speakers by, as translators list it. */
export interface SpeechWords {
  verbs: string;
  pronouns: string;
  /** Whoever tells the story, as "I". */
  tellers: string;
}

interface ReadWords extends Telling {
  pronouns: ReadonlySet<string>;
  tellers: ReadonlySet<string>;
}

/** What a text as a whole tells about its sentences. */
export interface Clues {
  isName: IsName;
  /** English has finer rules of its own, which always count. */
  words?: ReadWords | undefined;
  genders: Genders;
}

const listOf = (text: string) => wordsIn(text.toLowerCase());

export function readSpeechWords(lists: SpeechWords, { women, men }: GenderWords): ReadWords {
  const [pronouns, tellers] = [listOf(lists.pronouns), listOf(lists.tellers)];
  const people = { women: listOf(women), men: listOf(men) };
  const telling = readTelling(listOf(lists.verbs), [...pronouns, ...tellers], people);
  return { ...telling, pronouns: new Set(pronouns), tellers: new Set(tellers) };
}

/** What the last sentence of a narration begins with, as in "Marta se levantó y dijo:". */
const SUBJECT = new RegExp(String.raw`(?:^\s*|[.!?…]\s+)${SUBJECT_NAME}\s[^.!?…]*$`, 'u');

/** "I", "he", "she" and "they" stand for whatever pronoun there is, or none. */
function speakerIn(
  told: RegExpExecArray,
  { pronouns, tellers }: ReadWords,
  { isName, genders }: Clues,
  subject?: string,
): string {
  const name = told.slice(1).find(Boolean);
  const word = (name ?? told[0].replaceAll(/^\P{L}+|\P{L}+$/gu, '')).toLowerCase();
  if (tellers.has(word)) return 'I';
  const unnamed = genders.ofReferences(told[0]) ?? 'they';
  if (pronouns.has(word)) return unnamed;
  const words = (name ?? subject ?? '').split(' ');
  const start = words.findIndex((one) => one && !pronouns.has(one.toLowerCase()) && (!isCapital(one) || isName(one)));
  return start < 0 ? unnamed : words.slice(start).join(' ');
}

/** A name and its verb stand in this many characters. */
const NEAR = 100;

/** Who speaks a quote, as the narration before or after it tells in the text's own language. */
export function toldSpeaker(narration: string, side: 'before' | 'after', clues: Clues): string | undefined {
  const { words } = clues;
  const told = words?.[side].exec(side === 'before' ? narration.slice(-NEAR) : narration.slice(0, NEAR));
  if (!words || !told) return undefined;
  return speakerIn(told, words, clues, side === 'before' ? SUBJECT.exec(narration)?.[1] : undefined);
}

/** Who speaks a quote that stands between a name and its verb. */
export function toldAround(before: string, after: string, clues: Clues): string | undefined {
  const { words } = clues;
  const told = words?.ahead?.exec(before.slice(-NEAR));
  return words && told && words.verb.test(after.slice(0, NEAR)) ? speakerIn(told, words, clues) : undefined;
}

/** Whether a narration begins with a verb that tells who speaks, though maybe not with a name. */
export const beginsToTell = (narration: string, clues: Clues): boolean =>
  clues.words?.verb.test(narration.slice(0, NEAR)) || toldSpeaker(narration, 'after', clues) !== undefined;

/** What a speech tells of its speaker between two of its marks, as in "Oui, dit Marie, je viens". */
export function toldAmid(speech: string, clues: Clues): { from: number; to: number; by: string } | undefined {
  const { words } = clues;
  const told = words?.amid.exec(speech);
  if (!words || !told) return undefined;
  const end = told.index + told[0].length;
  const mark = speech.slice(end).search(/[,.;:!?…،؟]/);
  return { from: told.index, to: mark < 0 ? speech.length : end + mark + 1, by: speakerIn(told, words, clues) };
}
