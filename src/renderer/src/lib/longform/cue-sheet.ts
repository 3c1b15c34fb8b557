/*
 * Turns a rendered book's chapters into a text of start times and titles. Chapters that are
 * neither done nor cached drop out first, so that the durations added up before each start are
 * only those of spoken ones.
 */
import type { RenderChapter } from './draft.ts';

export interface ChapterCue {
  title: string;
  /** In seconds from the start. */
  time: number;
}

/**
 * A tab or line break within a title would break up its row.
 */
const cueTitle = (title: string | null | undefined): string =>
  (title ?? '').replace(/[\t\n\r\v\f\u0085\u2028\u2029]+/g, ' ').trim();

/**
 * Number turns null and blank text into 0, which would keep a missing duration_ms from falling
 * back to duration_s.
 */
const numberIn = (value: unknown): number | undefined => {
  const isBlank = value === null || value === undefined || (typeof value === 'string' && !value.trim());
  return isBlank || !Number.isFinite(Number(value)) ? undefined : Number(value);
};

type Timed = Pick<RenderChapter, 'title' | 'duration_ms' | 'duration_s'>;

function cuesFromChapters(
  chapters: readonly Timed[],
  fallbackTitle = (position: number) => `Chapter ${position}`,
): ChapterCue[] {
  let start = 0;
  return chapters.map(({ title, duration_ms, duration_s }, index) => {
    const cue = { title: cueTitle(title) || cueTitle(fallbackTitle(index + 1)), time: start / 1000 };
    // Milliseconds win, even when 0; without them 1.5 seconds add 1500. With neither, the next
    // chapter starts at the same time.
    start += Math.max(0, Math.round(numberIn(duration_ms) ?? (numberIn(duration_s) ?? 0) * 1000));
    return cue;
  });
}

function cueTime(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  // 3725.9 seconds are cut to 3725 and give 01:02:05.
  return [whole / 3600, (whole / 60) % 60, whole % 60]
    .map((part) => String(Math.floor(part)).padStart(2, '0'))
    .join(':');
}

export const buildCueSheet = (cues: readonly ChapterCue[]): string =>
  cues.map(({ title, time }) => `${cueTime(time)}\t${title}`).join('\n');

function cueSheetFilename(output: string): string {
  const name = output.split(/[/\\]/).at(-1)!;
  return /\.(?:m4b|mp3)$/i.test(name) ? name.replace(/\.[^.]*$/, '.txt') : 'cuesheet.txt';
}

/** When each chapter of a finished book begins, as a text file beside it; null when there is nothing to tell. */
export function cueSheetFor(
  chapters: readonly RenderChapter[],
  output: string,
  fallbackTitle?: (position: number) => string,
): { filename: string; body: string } | null {
  // A chapter that failed isn't in the book.
  const spoken = chapters.filter(({ status }) => status === 'done' || status === 'cached');
  if (!output || spoken.length === 0) return null;
  return { filename: cueSheetFilename(output), body: buildCueSheet(cuesFromChapters(spoken, fallbackTitle)) };
}
