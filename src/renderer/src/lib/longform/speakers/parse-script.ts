import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { joinWrappedLines } from '../wrapped-lines.ts';
import type { Piece } from './dash-speech.ts';
import { GERMAN_PRONOUN, germanSubjects } from './german-subjects.ts';
import { PRONOUNS } from './named-person.ts';
import { namesIn } from './names-in.ts';
import { roleLine } from './play-lines.ts';
import { type AttributedLine, NARRATOR_NAME, type ShownName, shownNames } from './shown-name.ts';
import { hasSpeakerTags, parseTaggedScript } from './speaker-tags.ts';
import { piecesOf, speechMarksOf } from './speech-marks.ts';
import { type Clues, readSpeechWords, type SpeechWords } from './told-speaker.ts';
import { womenIn } from './verb-gender.ts';
import { wholeNames } from './whole-names.ts';

/** They stand for whoever tells the story. */
const TELLERS = new Set(['i', 'we']);

/** A novel has a colon near the start of some paragraphs, a play in many. */
const LINES_PER_ROLE = 20;

/** Whoever has spoken last, for the pronouns that may mean them. */
function speakersOf(text: string) {
  const isWoman = womenIn(text);
  const last = new Map<string, string>();
  return {
    hear({ speaker }: AttributedLine): void {
      if (speaker !== NARRATOR_NAME) last.set('they', speaker).set(isWoman(speaker) ? 'she' : 'he', speaker);
    },
    meantBy: (pronoun: string): string => last.get(pronoun) ?? last.get('they') ?? NARRATOR_NAME,
  };
}

/** It belongs to the quote before it, as in: „Ja“, sagte Marta. «Да», — сказала Даша. */
const MARK_OF_QUOTE = /^(?:[,،，、]|[.。](?!\S))\s*(?:[—–]\s+)?/u;

/** `called` takes the names of people, while "the old fox" has none. `speakers`: everybody whom the text lets speak. */
function parseProse(
  pieces: readonly Piece[],
  named: ReturnType<typeof speakersOf>,
  called: Set<string>,
  speakers: ReadonlySet<string>,
  shownName: ShownName,
): AttributedLine[] {
  const lines: AttributedLine[] = [];
  /** Whom the paragraph has been about so far. */
  const persons = new Set<string>();
  const speakerOf = (name = '') => {
    const word = name.toLowerCase();
    if (TELLERS.has(word)) return NARRATOR_NAME;
    // "Er" is rarely whoever spoke last: they are being answered.
    if (word === GERMAN_PRONOUN) return (persons.size === 1 && [...persons][0]) || NARRATOR_NAME;
    if (PRONOUNS.has(word)) return named.meantBy(word);
    const speaker = shownName(name);
    if (!/^\p{Ll}/u.test(name)) called.add(speaker);
    return speaker;
  };
  for (const [at, { text, by }] of pieces.entries()) {
    const words = text.trim().replace(at > 0 ? MARK_OF_QUOTE : '', '');
    if (!words) continue;
    const line = { speaker: speakerOf(by), text: words };
    named.hear(line);
    lines.push(line);
    if (by) persons.add(line.speaker);
    else for (const name of germanSubjects(text).map(shownName)) if (speakers.has(name)) persons.add(name);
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
}

/** Who says what in a text: prose, a play, or blocks that begin with "[Name]". */
export function parseScript(text: string, { known = [], narrators = [], words }: ScriptOptions = {}): AttributedLine[] {
  const script = text.replace(/\r\n?/g, '\n').trim();
  const shownName = shownNames(narrators);
  if (hasSpeakerTags(script)) return parseTaggedScript(script, shownName);
  const lines = joinWrappedLines(script)
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const clues: Clues = { isName: namesIn(script), words: words && readSpeechWords(words) };
  const isPlay = lines.filter((line) => roleLine(line, clues)).length * LINES_PER_ROLE > lines.length;
  const marks = speechMarksOf(lines, clues);
  const pieces = lines.map((line, at) => piecesOf(line, marks, clues, lines[at - 1]));
  const speakers = new Set(pieces.flat().flatMap(({ by }) => (by && by !== GERMAN_PRONOUN ? [shownName(by)] : [])));
  const called = new Set<string>();
  const named = speakersOf(script);
  const parseLine = (line: string, at: number): AttributedLine[] => {
    if (isChapterLine(line)) return [{ speaker: NARRATOR_NAME, text: line }];
    const [name, said] = (isPlay && roleLine(line, clues)) || [];
    if (!name || !said) return parseProse(pieces[at]!, named, called, speakers, shownName);
    const role = { speaker: shownName(name), text: said };
    named.hear(role);
    return [role];
  };
  /** Whose sentence goes on in the next line, as in captions. */
  let speaking: string | null = null;
  const attributed = lines.flatMap((line, at) => {
    const said = parseLine(line, at);
    const [only] = said;
    if (speaking && said.length === 1 && only!.speaker === NARRATOR_NAME && /^\p{Ll}/u.test(line))
      only!.speaker = speaking;
    const last = said.at(-1)?.speaker ?? NARRATOR_NAME;
    speaking = last !== NARRATOR_NAME && STAYS_OPEN.test(line) ? last : null;
    return said;
  });
  const whole = wholeNames(called, known);
  return attributed.map((line) => ({
    speaker: (called.has(line.speaker) && whole.get(line.speaker)) || line.speaker,
    text: line.text,
  }));
}
