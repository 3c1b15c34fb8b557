import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';

const NARROWEST = 50;
const WIDEST = 100;
/** So many lines must end where the next word had no room, or within a sentence. */
const SHARE = 0.6;
const ENOUGH_LINES = 4;
/** On average. Captions stand line by line without an end, and each is one of its own. */
const LONGEST_PARAGRAPH = 40;
/** Of the full width. On average, lines of verse are shorter. */
const SHORTEST_PROSE = 0.6;

/** They take the room of two letters. */
const WIDE = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303F\uFF01-\uFF60]/gu;
const widthOf = (text: string) => text.length + (text.match(WIDE)?.length ?? 0);
/** A line may end before each of them. */
const BLANKLESS = new RegExp(`${WIDE.source}|\\p{Script=Thai}`, 'u');

const ENDS_SENTENCE = /[.!?…:。！？؟][\p{Pf}\p{Pe}"'“»]*$/u;
/** A letter that can't be a capital says nothing, as in Arabic. */
const MAY_GO_ON = /^[\p{Ps}\p{Pi}"'„]*[\p{Ll}\p{Lo}]/u;

/** As in "window-seat". */
const ENDS_IN_WORD = /\p{L}-$/u;
/** German, Dutch and Swedish have "Hin- und Rückweg". */
const JOINS_WORDS = /^(?:und|oder|en|of|och|eller) /;

/** What a line gives the one before no room for. */
const firstWord = (line: string) => (BLANKLESS.test(line[0]!) ? line[0]! : line.split(/\s/, 1)[0]!);

/** The places of the lines that end within a paragraph, each with those of its paragraph. */
function paragraphsOf(lines: readonly string[]): number[][] {
  const paragraphs: number[][] = [[]];
  for (const [at, line] of lines.entries())
    if (line && lines[at + 1] && ![line, lines[at + 1]].some(isChapterLine)) paragraphs.at(-1)!.push(at);
    else paragraphs.push([]);
  return paragraphs.filter(({ length }) => length > 0);
}

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length;

/**
 * Books in plain text often end their lines at a certain width, in the middle of a sentence. Such lines are joined; those
 * that end earlier, as in a poem or a play, end there on purpose.
 */
export function joinWrappedLines(text: string): string {
  const rows = text.split('\n');
  const lines = rows.map((row) => row.trim());
  const paragraphs = paragraphsOf(lines);
  const ends = paragraphs.flat();
  if (ends.length < ENOUGH_LINES || ends.length > (lines.length - ends.length) * LONGEST_PARAGRAPH) return text;
  const widths = rows.map((row) => widthOf(row.trimEnd()));
  // A few lines may be longer than the rest.
  const full = ends.map((at) => widths[at]!).toSorted((one, other) => one - other)[Math.floor(ends.length * 0.95)]!;
  const isFull = (at: number) => widths[at]! + 1 + widthOf(firstWord(lines[at + 1]!)) >= full;
  const mayContinueBelow = (at: number) => MAY_GO_ON.test(lines[at + 1]!);
  const broken = ends.filter((at) => isFull(at) || (mayContinueBelow(at) && !ENDS_SENTENCE.test(lines[at]!)));
  if (full < NARROWEST || full > WIDEST || broken.length < ends.length * SHARE) return text;

  const isLong = (width: number) => width >= full * SHORTEST_PROSE;
  const isTorn = (at: number) => isLong(widths[at]!) && /\p{L}$/u.test(lines[at]!) && /^\p{Ll}/u.test(lines[at + 1]!);
  const joined = new Set<number>();
  for (const paragraph of paragraphs) {
    const isProse =
      paragraph.filter(mayContinueBelow).length * 2 >= paragraph.length &&
      isLong(mean(paragraph.map((at) => widths[at]!)));
    for (const at of paragraph)
      if (isFull(at) || isTorn(at) || (isProse && (mayContinueBelow(at) || !ENDS_SENTENCE.test(lines[at]!))))
        joined.add(at);
  }
  const gap = (at: number) => {
    const [line, next] = [lines[at]!, lines[at + 1]!];
    const isWhole = ENDS_IN_WORD.test(line) && !JOINS_WORDS.test(next);
    return isWhole || (BLANKLESS.test(line.at(-1)!) && BLANKLESS.test(next[0]!)) ? '' : ' ';
  };
  return rows
    .map((row, at) => (joined.has(at) ? row.trimEnd() + gap(at) : `${row}\n`))
    .join('')
    .slice(0, -1);
}
