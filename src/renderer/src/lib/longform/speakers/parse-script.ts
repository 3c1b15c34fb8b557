import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { joinWrappedLines } from '../wrapped-lines.ts';
import type { Piece } from './dash-speech.ts';
import { type GenderWords, readGenders } from './genders.ts';
import { followPersons, type Persons, TELLERS } from './meant-persons.ts';
import { PRONOUNS } from './named-person.ts';
import { namesIn } from './names-in.ts';
import { peopleIn } from './people.ts';
import { roleLine } from './play-lines.ts';
import { type AttributedLine, NARRATOR_NAME, shownNames } from './shown-name.ts';
import { hasSpeakerTags, parseTaggedScript } from './speaker-tags.ts';
import { piecesOf, speechesOf, speechMarksOf } from './speech-marks.ts';
import { type Clues, readSpeechWords, type SpeechWords } from './told-speaker.ts';
import { wholeNames } from './whole-names.ts';

/** A novel has a colon near the start of some paragraphs, a play in many. */
const LINES_PER_ROLE = 20;

/** It belongs to the quote before it, as in: „Ja“, sagte Marta. «Да», — сказала Даша. */
const MARK_OF_QUOTE = /^(?:[,،，、]|[.。](?!\S))\s*(?:[—–]\s+)?/u;

/** `speakerOf` knows who is meant by a name or a pronoun beside a speech. */
function parseProse(
  pieces: readonly Piece[],
  persons: Persons,
  speakerOf: (called: string, said: string, toldToContinue: boolean) => string,
): AttributedLine[] {
  /** Whoever is called the same in one paragraph is the same. */
  const speakers = new Map<string, string>();
  const speakerIn = (name: string, toldToContinue = false): string => {
    const known = speakers.get(name);
    if (known) return known;
    const said = pieces.flatMap(({ text, by }) => (by === name ? [text] : [])).join(' ');
    const speaker = speakerOf(name, said, toldToContinue);
    speakers.set(name, speaker);
    return speaker;
  };
  const lines: AttributedLine[] = [];
  for (const [at, { text, by, isSaid, namedEarlier, toldToContinue }] of pieces.entries()) {
    const words = text.trim().replace(at > 0 ? MARK_OF_QUOTE : '', '');
    if (!words) continue;
    const speaker = by ? speakerIn(by, toldToContinue) : NARRATOR_NAME;
    const heard = namedEarlier && persons.isInterrupted(speaker) ? NARRATOR_NAME : speaker;
    if (isSaid) persons.say(heard, by);
    else persons.tell(words);
    const paragraphs = words.split('\n').filter(Boolean);
    lines.push(...paragraphs.map((paragraph) => ({ speaker: heard, text: paragraph })));
  }
  return lines;
}

const STAYS_OPEN = /[\p{L}\p{N},;–—-]$/u;

export interface ScriptOptions {
  /** The names of the cast so far. */
  known?: readonly string[];
  /** What the narrator is called, besides "Narrator". */
  narrators?: readonly string[];
  /** Of the text's language, unless it is English. */
  words?: SpeechWords | undefined;
  /** Of the text's language. */
  genders?: GenderWords;
}

const ENGLISH_REFERENCES = 'she her herself he him his himself';
const NO_GENDERS: GenderWords = { women: '', men: '' };

/** Who says what in a text: prose, a play, or blocks that begin with "[Name]". */
export function parseScript(
  text: string,
  { known = [], narrators = [], words, genders = NO_GENDERS }: ScriptOptions = {},
): AttributedLine[] {
  const script = text.replace(/\r\n?/g, '\n').trim();
  const shownName = shownNames(narrators);
  if (hasSpeakerTags(script)) return parseTaggedScript(script, shownName);
  const paragraphs = joinWrappedLines(script)
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const clues: Clues = {
    isName: namesIn(script),
    words: words && readSpeechWords(words, genders),
    genders: readGenders(genders, words?.pronouns ?? ENGLISH_REFERENCES, words?.verbs ?? ''),
  };
  const isPlay = paragraphs.filter((line) => roleLine(line, clues)).length * LINES_PER_ROLE > paragraphs.length;
  const marks = speechMarksOf(paragraphs, clues);
  const lines = isPlay ? paragraphs : speechesOf(paragraphs, marks, clues);
  const pieces = lines.map((line, at) => piecesOf(line, marks, clues, lines[at - 1]));
  const called = new Set(pieces.flat().flatMap(({ by }) => (by && !PRONOUNS.has(by.toLowerCase()) ? [by] : [])));
  // "The old fox" has no name that could be a part of another one.
  const names = [...called].filter((name) => !/^\p{Ll}/u.test(name)).map(shownName);
  const whole = wholeNames(names, known);
  const speakers = new Map(
    Array.from(called, (name) => [name, (!/^\p{Ll}/u.test(name) && whole.get(shownName(name))) || shownName(name)]),
  );
  const narrations = pieces.flat().flatMap(({ text: told, isSaid }) => (isSaid ? [] : [told]));
  const persons = followPersons(peopleIn(narrations, speakers, clues.genders, clues.words?.tellers ?? TELLERS));
  const speakerOf = (name: string, said: string, toldToContinue: boolean) =>
    speakers.get(name) ?? persons.meantBy(name.toLowerCase(), said, toldToContinue) ?? NARRATOR_NAME;
  const parseLine = (line: string, at: number): AttributedLine[] => {
    if (isChapterLine(line)) {
      persons.forget();
      return [{ speaker: NARRATOR_NAME, text: line }];
    }
    const [name, words] = (isPlay && roleLine(line, clues)) || [];
    persons.begin(pieces[at]!.find(({ text: first }) => first.trim())?.isSaid === true);
    if (!name || !words) return parseProse(pieces[at]!, persons, speakerOf);
    const role = { speaker: shownName(name), text: words };
    persons.say(role.speaker);
    return [role];
  };
  /** Whose sentence goes on in the next line, as in captions. */
  let speaking: string | null = null;
  return lines.flatMap((line, at) => {
    const said = parseLine(line, at);
    const [only] = said;
    if (speaking && said.length === 1 && only!.speaker === NARRATOR_NAME && /^\p{Ll}/u.test(line))
      only!.speaker = speaking;
    const last = said.at(-1)?.speaker ?? NARRATOR_NAME;
    speaking = last !== NARRATOR_NAME && STAYS_OPEN.test(line) ? last : null;
    return said;
  });
}
