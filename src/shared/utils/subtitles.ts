import { cueText } from './cue-text.ts';
import { toThousandths } from './to-thousandths.ts';

/** Reads subtitles as people have them: SRT, WebVTT, and what other programs make of both. */

export interface Cue {
  /** In seconds. */
  start: number;
  end: number;
  /** As it is said, in one line and without markup. */
  text: string;
  /** As it stands in the file. */
  source: string;
  /** What stands behind the times, such as a place on the picture. */
  settings: string;
  speaker?: string;
}

export interface Subtitles {
  format: 'srt' | 'vtt';
  cues: Cue[];
  /** Entries that have words, but no time that could be read. */
  malformed: number;
}

const TIME = String.raw`(?:\d{1,4}:)?\d{1,2}:\d{1,2}`;
const PART = String.raw`[.,]\d{1,9}`;
const ARROW = String.raw`\s*(?:--?>|→)\s*`;
/** A comma alone also parts times that somebody names, as in "10:30, 11:15". */
const COMMA = String.raw`(?<=${PART})\s*,\s*(?=${TIME}${PART})`;
const TIMES = new RegExp(
  String.raw`^(${TIME}(?:${PART})?)(?:${ARROW}|${COMMA})(${TIME}(?:${PART})?)(?:\s+(\S.*))?$`,
  's',
);
/** Trimmed first: many blanks at its ends would keep the expression busy for minutes. */
const timesOf = (line: string) => TIMES.exec(line.trim());
export const isTimeLine = (line: string): boolean => timesOf(line) !== null;
const NUMBER = /^\s*\d+\s*$/;
const REMARK = /^(?:WEBVTT|NOTE|STYLE|REGION)(?:\s|$)/;

export function parseSubtitles(text: string): Subtitles {
  const lines = text.replace(/^\uFEFF/, '').split(/\r\n|\r|\n/);
  const format = lines.find((line) => line.trim())?.startsWith('WEBVTT') ? 'vtt' : 'srt';
  const entries: { start: number; end: number; settings: string; words: string[] }[] = [];
  let malformed = 0;
  for (const block of blocksOf(lines)) {
    const first = block.findIndex(timesOf);
    if (first < 0) {
      // Before the first entry stand only titles and styles, some with blank lines among them.
      const isHead = entries.length === 0 && !block.some((line) => line.includes('-->'));
      if (format === 'vtt' && (isHead || REMARK.test(block[0]!))) continue;
      const last = entries.at(-1);
      const wasEntry = block[0]!.includes('-->') || (block.length > 1 && NUMBER.test(block[0]!)) || format === 'vtt';
      // A blank line within the words of an entry.
      if (!wasEntry && last) last.words.push(...block.filter((line) => !NUMBER.test(line)));
      else if (wasEntry || !NUMBER.test(block[0]!)) malformed++;
      continue;
    }
    for (const [at, line] of block.entries()) {
      const times = timesOf(line);
      const [start, end] = [secondsOf(times?.[1]), secondsOf(times?.[2])];
      if (times) entries.push({ start, end, settings: times[3] ?? '', words: [] });
      // Where nothing separates two entries, the number of the second stands among the words of the first.
      else if (at > first && !(NUMBER.test(line) && timesOf(block[at + 1] ?? ''))) entries.at(-1)!.words.push(line);
    }
  }
  const cues = entries.flatMap(({ start, end, settings, words }): Cue[] => {
    const source = words.join('\n');
    const spoken = plainText(source);
    if (!spoken) return [];
    if (!(end > start)) {
      malformed++;
      return [];
    }
    const speaker = /^\s*<v(?:\.[^\s>]*)?\s([^>]+)>/.exec(source)?.[1]?.trim();
    return [{ start, end, text: spoken, source, settings, ...(speaker && { speaker }) }];
  });
  return { format, cues, malformed };
}

/** The parts of a file that blank lines separate. */
function* blocksOf(lines: readonly string[]) {
  let block: string[] = [];
  for (const line of lines)
    // Captions that scroll begin with a row that is still blank.
    if (line.trim() || (line && timesOf(block.at(-1) ?? ''))) block.push(line);
    else if (block.length > 0) {
      yield block;
      block = [];
    }
  if (block.length > 0) yield block;
}

function secondsOf(time = ''): number {
  const parts = time.replace(',', '.').split(':').map(Number);
  return toThousandths(parts.reduce((sum, part) => sum * 60 + part, 0));
}

/** Many programs put tags of their own into both formats. */
const TAG = /<\/?[a-z][^<>]*>|<\d[\d:.]*>/gi;
/** They only order letters on the screen. */
const DIRECTION_MARK = /&[lr]rm;/gi;

/** What an entry, or a line of it, says. */
export const plainText = (source: string): string => cueText(source.replace(DIRECTION_MARK, ''), TAG);
