import { isTimeLine } from '#shared/utils/subtitles.ts';

export type PasteMode = 'timestamped' | 'numbered' | 'plain';

export interface NumberedEntry {
  num: number;
  text: string;
}

/** As people and language models number lines: "1. …", "2) …", "[3] …", "(4) …", "5 - …". A bare "6" is a text. */
const NUMBERED = /^(?:(\d{1,5})(?=\s|[.):—-])|\[\s*(\d{1,5})\s*\]|\(\s*(\d{1,5})\s*\))\s*[.):—-]?(?:\s+(.+))?$/;

/** Of so many lines, at least these are numbered where the numbers mean something. */
const NUMBERED_SHARE = 0.6;

const linesOf = (text: string) => text.split(/\r\n|\r|\n/);

/** Blank lines only set others apart. */
export const pastedLines = (text: string): string[] =>
  linesOf(text)
    .map((line) => line.trim())
    .filter(Boolean);

export function detectPasteMode(text: string): PasteMode {
  if (linesOf(text).some(isTimeLine)) return 'timestamped';
  const lines = pastedLines(text);
  const numbered = lines.filter((line) => NUMBERED.test(line)).length;
  return numbered >= 2 && numbered >= lines.length * NUMBERED_SHARE ? 'numbered' : 'plain';
}

/** A line without a number goes on with the one before it. A number alone keeps its place, with nothing to say. */
export function parseNumberedLines(text: string): NumberedEntry[] {
  const entries: NumberedEntry[] = [];
  for (const line of pastedLines(text)) {
    const [numbered, bare, square, round, words = ''] = NUMBERED.exec(line) ?? [];
    const last = entries.at(-1);
    if (numbered) entries.push({ num: Number(bare ?? square ?? round), text: words });
    else if (last) last.text = `${last.text} ${line}`.trim();
  }
  return entries;
}
