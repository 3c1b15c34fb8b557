import { parseScriptToSpans, type RenderSpan } from '#shared/utils/manuscript/spans.ts';
import type { RenderChapter } from './draft.ts';

interface SpokenChapter {
  title: string;
  tokens: string[];
}

export interface TimedChapter {
  title: string;
  /** In seconds of the finished file, as all times here. */
  start: number;
  end: number;
  /** Its first word's place among all words. */
  wordStart: number;
  wordCount: number;
}

export interface TimedWord {
  text: string;
  start: number;
  end: number;
  chapterIndex: number;
}

export interface LyricsTimeline {
  chapters: TimedChapter[];
  words: TimedWord[];
}

/**
 * Where no blanks stand between words, as in Chinese, what is said in one breath takes the place of a word. Otherwise
 * whole paragraphs would be heard at once.
 */
const BREATH = /[^\s、，；：。！？]+[、，；：。！？…”’）」』]*|[、，；：。！？]+[”’）」』]*/g;

const wordsOf = (text: string): string[] => text.match(BREATH) ?? [];

const CLOSING = /^[.,;:!?…。，、；：！？"'”’»)\]）」』]+$/;

/** The words that are heard in a chapter. What closes a sentence stays at its last word, also behind markup. */
function heardWords(spans: readonly RenderSpan[]): string[] {
  const words: string[] = [];
  for (const { text } of spans)
    for (const [at, word] of wordsOf(text).entries())
      if (at === 0 && words.length > 0 && CLOSING.test(word)) words.push(words.pop()! + word);
      else words.push(word);
  return words;
}

/** The chapters of a manuscript with the words that are heard in them. */
export const scriptChapters = (script: string): SpokenChapter[] =>
  parseScriptToSpans(script).map(({ title, spans }) => ({ title, tokens: heardWords(spans) }));

const secondsOf = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);

/** Nobody measures when each word is spoken: they share the time out evenly. */
export function evenSplitWords(text: string, start: number, end: number): Omit<TimedWord, 'chapterIndex'>[] {
  const tokens = wordsOf(text);
  const from = secondsOf(start);
  const each = Math.max(0, secondsOf(end) - from) / tokens.length;
  return tokens.map((word, at) => ({ text: word, start: from + at * each, end: from + (at + 1) * each }));
}

export function pushChapter(
  outChapters: TimedChapter[],
  words: TimedWord[],
  { title, tokens }: SpokenChapter,
  streamTitle: string,
  start: number,
  end: number,
): void {
  const chapterIndex = outChapters.length;
  const wordStart = words.length;
  for (const word of evenSplitWords(tokens.join(' '), start, end)) words.push({ ...word, chapterIndex });
  outChapters.push({ title: streamTitle || title, start, end, wordStart, wordCount: tokens.length });
}

const hasTime = ({ status, duration_s }: RenderChapter) => status === 'failed' || Number.isFinite(duration_s);

/**
 * When each word of a finished book is heard: by the lengths that its chapters have, or, where these aren't all known,
 * by the whole file's.
 */
export function buildLyricsTimeline(
  script: string,
  { chapters = [], duration = 0 }: { chapters?: readonly RenderChapter[]; duration?: number } = {},
): LyricsTimeline {
  const timeline: LyricsTimeline = { chapters: [], words: [] };
  const parsed = scriptChapters(script);
  const timed = chapters.length === parsed.length && chapters.every(hasTime);
  const count = parsed.reduce((sum, { tokens }) => sum + tokens.length, 0);
  const total = secondsOf(duration);
  if (!timed && (total <= 0 || count === 0)) return timeline;

  let at = 0;
  for (const [index, chapter] of parsed.entries()) {
    const made = timed ? chapters[index]! : undefined;
    // A chapter that failed isn't in the file.
    if (made?.status === 'failed') continue;
    const length = made ? Math.max(0, made.duration_s!) : (chapter.tokens.length * total) / count;
    pushChapter(timeline.chapters, timeline.words, chapter, made?.title ?? '', at, at + length);
    at += length;
  }
  return timeline;
}

/** The word that is heard at a time, or was heard last before it; -1 before the first. */
export function activeWordIndex(words: readonly TimedWord[], time: number): number {
  if (!(time >= (words[0]?.start ?? Infinity))) return -1;
  let low = 0;
  let high = words.length - 1;
  while (low < high) {
    const middle = (low + high + 1) >> 1;
    if (words[middle]!.start <= time) low = middle;
    else high = middle - 1;
  }
  return low;
}
