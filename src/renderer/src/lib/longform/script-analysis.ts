import { headingSpans, withLineFeeds } from '#shared/utils/manuscript/chapters.ts';
import { EMOTION_TOKEN, PAUSE_TOKEN, READING_TAG, VOICE_TOKEN } from '#shared/utils/manuscript/tokens.ts';
import { KNOWN_TAGS } from '#shared/utils/manuscript/expression-tags.ts';
import { type Length, readWords } from './read-words.ts';
import { formatDuration } from '../format/seconds.ts';

const WORDS_PER_MINUTE = 155;

export interface ChapterOutlineEntry extends Length {
  index: number;
  title: string;
  /** Where the heading's line begins and ends, in the text with single line feeds. */
  start: number;
  headingEnd: number;
  /** From 1. */
  line: number;
}

export interface ScriptStats extends Length {
  chapters: number;
  runtimeSec: number;
}

export type ScriptWarning =
  | { type: 'unknown_voice'; name: string }
  | { type: 'empty_chapter'; title: string }
  | { type: 'unknown_tag'; tag: string }
  | { type: 'emotion_ignored'; name: string };

interface Reading extends Length {
  /** Words before the first heading are a chapter of their own. */
  hasIntro: boolean;
  outline: ChapterOutlineEntry[];
  /** Each thing in brackets once, in the order of the text. */
  tokens: Set<string>;
}

const countLines = (text: string, start: number, end: number): number => {
  let lines = 0;
  for (let at = text.indexOf('\n', start); at >= 0 && at < end; at = text.indexOf('\n', at + 1)) lines++;
  return lines;
};

function readScript(written: string): Reading {
  const text = withLineFeeds(written);
  const headings = headingSpans(text);
  const tokens = new Set<string>();
  const wordsOf = (start: number, end: number) => readWords(text, start, end, (token) => tokens.add(token));
  let { words, characters } = wordsOf(0, headings[0]?.start ?? text.length);
  let line = 1;
  let counted = 0;
  const outline = headings.map(({ title, start, end }, index) => {
    line += countLines(text, counted, start);
    counted = start;
    // A title isn't counted.
    wordsOf(start, end);
    const own = wordsOf(end, headings[index + 1]?.start ?? text.length);
    words += own.words;
    characters += own.characters;
    return { index, title, start, headingEnd: end, line, ...own };
  });
  return { hasIntro: /\S/.test(text.slice(0, headings[0]?.start)), outline, words, characters, tokens };
}

let last: { text: string; reading: Reading } | undefined;
/** Outline, figures and warnings are asked for one after the other, of the same text. */
function reading(text: string): Reading {
  if (last?.text !== text) last = { text, reading: readScript(text) };
  return last.reading;
}

const isToken = (text: string, kind: RegExp): boolean => text.search(kind) === 0;

/** Whether something in brackets tells how to speak, and isn't spoken itself. */
export const isMark = (token: string): boolean =>
  [EMOTION_TOKEN, VOICE_TOKEN, PAUSE_TOKEN, READING_TAG].some((kind) => isToken(token, kind)) ||
  KNOWN_TAGS.includes(token.toLowerCase());

/** The voices that a text names, in the order in which they first speak. */
export const parseCastNames = (text: string): string[] =>
  [
    ...new Set(
      Array.from(reading(text).tokens, (token) =>
        isToken(token, VOICE_TOKEN) ? token.slice('[voice:'.length, -1).trim() : '',
      ),
    ),
  ].filter(Boolean);

export const parseChapterOutline = (text: string): ChapterOutlineEntry[] => reading(text).outline;

/** Whether most of a text is Japanese or Chinese, whose length people know in characters. */
export const isInCharacters = ({ words, characters }: Length): boolean => characters >= Math.max(1, words);

export function scriptStats(text: string): ScriptStats {
  const { hasIntro, outline, words, characters } = reading(text);
  return {
    chapters: Math.max(1, outline.length + Number(hasIntro)),
    words,
    characters,
    runtimeSec: (words / WORDS_PER_MINUTE) * 60,
  };
}

/** "2:00", "5:28:10": without its seconds, the time of a novel would read as minutes. */
export const formatRuntimeClock = (seconds: number): string => formatDuration(Math.round(seconds));

/** What begins a new chapter at the caret, on a line of its own. */
export function chapterHeadingSnippet(text: string, caret: number, end = caret): string {
  const within = (position: number) =>
    Number.isFinite(position) ? Math.min(Math.max(0, position), text.length) : text.length;
  const from = within(caret);
  const to = Math.max(from, within(end));
  const before = from === 0 || text[from - 1] === '\n' ? '' : '\n';
  return `${before}# ${to === text.length || text[to] === '\n' ? '' : '\n'}`;
}

interface Known {
  /** Names that have a voice. */
  mappedNames?: Iterable<string>;
  profileIds?: Iterable<string>;
  /** The engine in use, if it takes no emotion. */
  emotionIgnoredBy?: string | null;
}

/** What a manuscript says that won't be heard as it is meant. */
export function validateScript(
  text: string,
  { mappedNames = [], profileIds = [], emotionIgnoredBy = null }: Known = {},
): ScriptWarning[] {
  const { outline, tokens } = reading(text);
  const voices = new Set([...mappedNames, ...profileIds]);
  const all = [...tokens];
  const unknown = new Map<string, string>();
  for (const tag of all) if (!isMark(tag) && !unknown.has(tag.toLowerCase())) unknown.set(tag.toLowerCase(), tag);
  return [
    ...parseCastNames(text)
      .filter((name) => !voices.has(name))
      .map((name) => ({ type: 'unknown_voice' as const, name })),
    ...outline.filter(({ words }) => words === 0).map(({ title }) => ({ type: 'empty_chapter' as const, title })),
    ...Array.from(unknown.values(), (tag) => ({ type: 'unknown_tag' as const, tag })),
    ...(emotionIgnoredBy && all.some((token) => isToken(token, EMOTION_TOKEN))
      ? [{ type: 'emotion_ignored' as const, name: emotionIgnoredBy }]
      : []),
  ];
}
