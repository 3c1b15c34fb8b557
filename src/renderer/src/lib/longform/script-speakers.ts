import { tr } from '#page/i18n/index.ts';
import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { KNOWN_TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import type { Piece } from './dash-speech.ts';
import { namesIn, PRONOUNS } from './named-person.ts';
import { TAG_VERBS } from './quote-speakers.ts';
import { piecesOf, speechMarksOf } from './speech-marks.ts';
import { toldSpeaker } from './told-speaker.ts';
import { womenIn } from './verb-gender.ts';
import { wholeNames } from './whole-names.ts';
import { joinWrappedLines } from './wrapped-lines.ts';

export interface AttributedLine {
  speaker: string;
  text: string;
}

const NARRATOR_NAME = 'Narrator';

/** Markup at the start of a line isn't the name of who speaks. */
const RESERVED_MARKERS = new Set(
  'pause voice fast slow spell laughter sigh breath whisper emphasis em break'.split(' '),
);

/** They stand for whoever tells the story. */
const TELLERS = new Set(['i', 'we']);

/** A name as it is shown: "the OLD fox," becomes "Old Fox". The narrator has one name in all languages. */
function normalizeSpeaker(raw: string): string {
  const name = raw
    .trim()
    .replace(/^the\s+/i, '')
    .replace(/[.,!?:;"'“”]+$/, '')
    .trim();
  if (!name || name.toLowerCase() === tr('stories.speakerNone').toLowerCase()) return NARRATOR_NAME;
  return name
    .split(/\s+/)
    .map((word) => word.toLowerCase().replace(/^./u, (first) => first.toUpperCase()))
    .join(' ');
}

/** Of a line "[Name] text" or "[Name]: text" the name and the text. */
function speakerTag(line: string): [name: string, rest: string] | null {
  const [, name = '', rest = ''] = /^\s*\[([^\]:]+)\]:?\s*(.*)$/.exec(line) ?? [];
  const [marker = ''] = name.trim().toLowerCase().replace(/^\//, '').split(/\s/, 1);
  // A link of Markdown, a note's number and a sign aren't names either.
  const isName = /\p{L}/u.test(name) && !name.startsWith('^') && !rest.startsWith('(');
  return isName && !RESERVED_MARKERS.has(marker) && !KNOWN_TAGS.includes(`[${name.trim().toLowerCase()}]`)
    ? [name, rest.trim()]
    : null;
}

/** A book may have a single remark in brackets, which speaks no chapters. */
const LINES_PER_TAG = 100;

/** A name in a tag at the start of a text speaks it, while a remark is a sentence or stands alone. */
function opensWithSpeaker([first = '', next = '']: readonly string[]): boolean {
  const [name, rest] = speakerTag(first) ?? [];
  return name !== undefined && !/[.!?]\s*$/.test(name) && Boolean(rest || next.trim());
}

function hasSpeakerTags(text: string): boolean {
  const all = text.split('\n');
  const lines = all.filter((line) => line.trim());
  return opensWithSpeaker(all) || lines.filter((line) => speakerTag(line)).length * LINES_PER_TAG > lines.length;
}

/** Blocks that begin with their speaker's name in brackets. */
function parseTaggedScript(text: string): AttributedLine[] {
  const blocks: { speaker: string; lines: string[] }[] = [{ speaker: NARRATOR_NAME, lines: [] }];
  for (const line of text.split('\n')) {
    const block = blocks.at(-1)!;
    const tag = speakerTag(line);
    if (tag) blocks.push({ speaker: normalizeSpeaker(tag[0]), lines: tag[1] ? [tag[1]] : [] });
    // Within a block it would be read aloud.
    else if (isChapterLine(line))
      blocks.push({ speaker: NARRATOR_NAME, lines: [line.trim()] }, { ...block, lines: [] });
    else if (line.trim()) block.lines.push(line.trim());
  }
  return blocks.flatMap(({ speaker, lines }) => (lines.length ? [{ speaker, text: lines.join('\n') }] : []));
}

/** French has a blank before the colon, which word processors make one that doesn't break. */
const SCREENPLAY = /^(\p{L}[\p{L}\p{M}0-9 \u00A0\u202F._'’-]{0,30})(?::\s+|：\s*)(\S.*)$/u;
const NO_ROLE = new RegExp(`^(?:i|we|he|she|they|it) |\\b(?:${TAG_VERBS.replaceAll(' ', '|')}|https?)$`, 'i');
/** A novel has a colon near the start of some paragraphs, a play in many. */
const LINES_PER_ROLE = 20;

/** The name of a character and its words in a play: "Old man: Hello", but not "He said: No" or "Then he saw it all: fog". */
function roleLine(line: string): [name: string, text: string] | null {
  const [, name = '', text = ''] = SCREENPLAY.exec(line) ?? [];
  const words = name.trim().split(/\s+/);
  const isRole =
    !NO_ROLE.test(name.trim()) &&
    !toldSpeaker(name, 'before') &&
    (words.length <= 3 || words.every((word) => /^[\p{Lu}0-9]/u.test(word)));
  return name && isRole ? [name, text.trim()] : null;
}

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

/** `called` takes the names of people, while "the old fox" has none. */
function parseProse(
  pieces: readonly Piece[],
  named: ReturnType<typeof speakersOf>,
  called: Set<string>,
): AttributedLine[] {
  const lines: AttributedLine[] = [];
  const speakerOf = (name = '') => {
    const word = name.toLowerCase();
    if (TELLERS.has(word)) return NARRATOR_NAME;
    if (PRONOUNS.has(word)) return named.meantBy(word);
    const speaker = normalizeSpeaker(name);
    if (!/^\p{Ll}/u.test(name)) called.add(speaker);
    return speaker;
  };
  for (const [at, { text, by }] of pieces.entries()) {
    const words = text.trim().replace(at > 0 ? MARK_OF_QUOTE : '', '');
    if (!words) continue;
    const line = { speaker: speakerOf(by), text: words };
    named.hear(line);
    lines.push(line);
  }
  return lines;
}

const STAYS_OPEN = /[\p{L}\p{N},;–—-]$/u;

/** Who says what in a text: prose, a play, or blocks that begin with "[Name]". `known`: the names of the cast so far. */
export function parseScript(text: string | null | undefined, known: readonly string[] = []): AttributedLine[] {
  const script = (text ?? '').replace(/\r\n?/g, '\n').trim();
  if (hasSpeakerTags(script)) return parseTaggedScript(script);
  const lines = joinWrappedLines(script)
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean);
  const isPlay = lines.filter(roleLine).length * LINES_PER_ROLE > lines.length;
  const isName = namesIn(script);
  const marks = speechMarksOf(lines, isName);
  const called = new Set<string>();
  const named = speakersOf(script);
  const parseLine = (line: string, lead: string | undefined): AttributedLine[] => {
    if (isChapterLine(line)) return [{ speaker: NARRATOR_NAME, text: line }];
    const [name, words] = (isPlay && roleLine(line)) || [];
    if (!name || !words) return parseProse(piecesOf(line, marks, isName, lead), named, called);
    const said = { speaker: normalizeSpeaker(name), text: words };
    named.hear(said);
    return [said];
  };
  /** Whose sentence goes on in the next line, as in captions. */
  let speaking: string | null = null;
  const attributed = lines.flatMap((line, at) => {
    const said = parseLine(line, lines[at - 1]);
    const [only] = said;
    if (speaking && said.length === 1 && only!.speaker === NARRATOR_NAME && /^\p{Ll}/u.test(line))
      only!.speaker = speaking;
    const last = said.at(-1)?.speaker ?? NARRATOR_NAME;
    speaking = last !== NARRATOR_NAME && STAYS_OPEN.test(line) ? last : null;
    return said;
  });
  const whole = wholeNames(called, known);
  return attributed.map(({ speaker, text: words }) => ({
    speaker: (called.has(speaker) && whole.get(speaker)) || speaker,
    text: words,
  }));
}
