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

const isDamagedTime = (word: string) => /^[\w:.,]+$/.test(word) && /\d:/.test(word);
/** Also where its times can't be read: they are no words. */
function isTimed(line: string): boolean {
  if (isTimeLine(line)) return true;
  const [start, end] = line.split('-->', 2);
  return end !== undefined && isDamagedTime(start!.trim()) && isDamagedTime(end.trim().split(/\s/, 1)[0]!);
}

const NUMBER = /^\s*\d+\s*$/;
const REMARK = /^(?:WEBVTT|NOTE|STYLE|REGION)(?:\s|$)/;

/** What a file says under one time, or in a part of it that has none. */
export interface Entry {
  /** In seconds; NaN where it is missing or can't be read. */
  start: number;
  end: number;
  settings: string;
  words: string[];
  /** Counts the parts of the file that blank lines separate. */
  part: number;
  /** It had neither a time nor a number: a title, or words of the entry before that a blank line sets apart. */
  isLoose?: boolean;
}

/** Everything that a file says, also where its times are damaged or missing. */
export function readEntries(text: string): Pick<Subtitles, 'format'> & { entries: Entry[] } {
  const lines = text.replace(/^\uFEFF+/, '').split(/\r\n|\r|\n/);
  const isWebvtt = /^\s*WEBVTT(?:\s|$)/.test(lines.find((line) => line.trim()) ?? '');
  const entries: Entry[] = [];
  /** Of the entry before, or the one that it would have. */
  let number = 0;
  let isNumbered = false;
  /** Of the entry whose time comes next. */
  let coming: number | undefined;
  const blocks = [...blocksOf(lines)];
  for (const [part, block] of blocks.entries()) {
    const timed = block.map(isTimed);
    const first = timed.indexOf(true);
    // Before the first entry stand only titles and styles, some with blank lines among them. What has a time is always said.
    if (isWebvtt && first < 0 && (entries.length === 0 || REMARK.test(block[0]!))) continue;
    const open = (entry: Partial<Entry>) =>
      entries.push({ start: NaN, end: NaN, settings: '', words: [], part, ...entry });
    for (const [at, line] of block.entries()) {
      // Some files have a blank line after every other one.
      const isAbove = timed[at + 1] ?? (at === 0 && isTimed(blocks[part + 1]?.[0] ?? ''));
      // Numbers are also said, as in "1984". Where entries were taken out, the next number is a higher one.
      const follows = Number(line) === number + 1;
      const isNumber = at === 0 ? isAbove || follows : isAbove && (follows || isNumbered) && !timed[at - 1];
      if (timed[at]) {
        const times = timesOf(line);
        open(times ? { start: secondsOf(times[1]!), end: secondsOf(times[2]!), settings: times[3] ?? '' } : {});
        isNumbered = coming !== undefined;
        number = coming ?? number + 1;
        coming = undefined;
      } else if (isNumber && NUMBER.test(line)) {
        if (isAbove) coming = Number(line);
        else {
          number = Number(line);
          open({});
        }
      } else if (!isWebvtt || at > first) {
        if (at === 0) open({ isLoose: !isWebvtt });
        entries.at(-1)!.words.push(line);
      }
    }
  }
  return { format: isWebvtt ? 'vtt' : 'srt', entries };
}

export function parseSubtitles(text: string): Subtitles {
  const { format, entries } = readEntries(text);
  const whole: Entry[] = [];
  for (const [at, entry] of entries.entries()) {
    const last = entry.isLoose && whole.at(-1);
    // Above the time of an entry stands its title.
    if (entry.isLoose && entries[at + 1]?.part === entry.part) continue;
    if (last) last.words.push(...entry.words);
    else whole.push(entry);
  }
  let malformed = 0;
  const cues = whole.flatMap(({ start, end, settings, words }): Cue[] => {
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

function secondsOf(time: string): number {
  const parts = time.replace(',', '.').split(':').map(Number);
  return toThousandths(parts.reduce((sum, part) => sum * 60 + part, 0));
}

/** Many programs put tags of their own into both formats. */
const TAG = /<\/?[a-z][^<>]*>|<\d[\d:.]*>/gi;
/** They only order letters on the screen. */
const DIRECTION_MARK = /&[lr]rm;/gi;

/** What an entry, or a line of it, says. */
export const plainText = (source: string): string => cueText(source.replace(DIRECTION_MARK, ''), TAG);
