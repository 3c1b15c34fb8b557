import { type Block, writeManuscript } from '#shared/utils/manuscript/write-manuscript.ts';
import { withChapters } from '#shared/utils/manuscript/chapter-lines.ts';
import { isInflated } from './inflation.ts';
import { type Bookmark, type Line, readPages } from './pdf-pages.ts';

export interface ReadPdf {
  /** `undefined` when the file is locked, broken, or holds pictures of its pages only. */
  text: string | undefined;
  /** Some of the text is missing, or wrong: nothing tells which letters its fonts show. */
  isUnreadable: boolean;
}

/** The running text of a document, with the chapters of its outline. */
export async function readPdf(content: Buffer): Promise<ReadPdf> {
  if (isInflated(content)) return { text: undefined, isUnreadable: false };
  const found = await readPages(content).catch(() => undefined);
  if (!found) return { text: undefined, isUnreadable: false };
  const blocks: Block[] = [];
  const add = (text: string) => {
    const last = blocks.at(-1);
    if (last?.level === 0) last.text = joinPages(last.text, text);
    else if (text) blocks.push({ text, level: 0 });
  };
  for (const [page, lines] of withoutMargins(found.pages).map(withoutContents).entries()) {
    const gap = usualGapOf(lines);
    let from = 0;
    for (const bookmark of found.bookmarks.filter((one) => one.page === page)) {
      const title = findTitle(lines, from, bookmark);
      add(paragraphsOf(lines.slice(from, title.start), gap));
      blocks.push({ text: title.text, level: bookmark.level });
      from = title.end;
    }
    add(paragraphsOf(lines.slice(from), gap));
  }
  // An entry such as "Contents" may have nothing left that belongs to it.
  const whole = blocks.filter(({ level }, at) => {
    const next = blocks[at + 1]?.level ?? 0;
    return level === 0 || next === 0 || next > level;
  });
  const text = withChapters(writeManuscript(whole));
  return { text: text || undefined, isUnreadable: found.lacksMaps || isGibberish(text) };
}

/** Letters without a meaning of their own, which stand in place of others. */
const isGibberish = (text: string) =>
  (text.match(/[\p{Co}\p{Cn}\ufffd]|(?![\n\t])\p{Cc}/gu)?.length ?? 0) * 20 > text.length;

const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .match(/[\p{L}\p{N}]+/gu)
    ?.join(' ') ?? '';
/** What may stand before a title: "2.1", "B" or "Chapter 2". */
const COUNT = /^(?:\p{L}+ )?(?:\p{L}|[\divxlc ]+)$/u;
/** A title may have its number above it, and take several lines. */
const LINES_OF_TITLE = 3;

/** The lines that hold the title of a bookmark, from `from` on, or the place where it belongs. */
function findTitle(lines: readonly Line[], from: number, { title, top }: Bookmark) {
  const below = top === undefined ? from : lines.findIndex((line, at) => at >= from && line.top < top);
  const start = below < 0 ? lines.length : below;
  const wanted = wordsOf(title);
  const textOf = (first: number, end: number) =>
    lines
      .slice(first, end)
      .map(({ text }) => text.trim())
      .join(' ');
  // Some bookmarks lead right below the title.
  const earliest = Math.max(from, start - 2);
  for (let end = earliest + 1; end <= Math.min(lines.length, start + LINES_OF_TITLE); end++)
    for (let first = end - 1; first >= Math.max(earliest, end - LINES_OF_TITLE); first--) {
      const said = wordsOf(textOf(first, end));
      const count = said.endsWith(wanted) && said.slice(0, said.length - wanted.length).trim();
      if (count !== '' && (!count || !COUNT.test(count))) continue;
      const above = first > start && COUNT.test(wordsOf(textOf(start, first))) ? [textOf(start, first)] : [];
      return { start: first - above.length, end, text: [...above, textOf(first, end)].join(': ') };
    }
  return { start, end: start, text: title };
}

const FEWEST_REPEATS = 3;
/** Some go on with the name of the section. */
const SAME_START = 10;

/** Pages without the lines at their edges that are the same on others, but for a number. */
function withoutMargins(pages: readonly Line[][]): Line[][] {
  const atHeight = new Map<number, string[]>();
  const edgesOf = (lines: readonly Line[]) => {
    const byHeight = lines.toSorted((one, other) => other.top - one.top);
    return [byHeight[0], byHeight.at(-1)].filter((line) => line !== undefined);
  };
  for (const { top, text } of pages.flatMap(edgesOf)) {
    const texts = atHeight.get(Math.round(top)) ?? [];
    texts.push(
      text
        .trim()
        .replaceAll(/\d+|^[ivxlc]+$/g, '#')
        .slice(0, SAME_START),
    );
    atHeight.set(Math.round(top), texts);
  }
  const repeats = ({ top }: Line) => {
    const texts = atHeight.get(Math.round(top)) ?? [];
    return texts.length >= FEWEST_REPEATS && new Set(texts).size <= texts.length / 2;
  };
  return pages.map((lines) => {
    const margins = new Set(edgesOf(lines).filter(repeats));
    return lines.filter((line) => !margins.has(line));
  });
}

const LEADERS = /(?:\.[ \t]*){4,}[\divxlc]+$/;

/** A page without the entries that lead to others: the chapters bring their names along. */
function withoutContents(lines: Line[]): Line[] {
  const entries = lines.filter(({ text }) => LEADERS.test(text.trimEnd())).length;
  return entries < FEWEST_REPEATS ? lines : lines.filter(({ text }) => !/\s[\divxlc]+$/.test(text.trimEnd()));
}

const gapsOf = (lines: readonly Line[]) => lines.slice(1).map(({ top }, before) => lines[before]!.top - top);

function usualGapOf(lines: readonly Line[]): number {
  const gaps = gapsOf(lines);
  return gaps.filter((gap) => gap > 0).toSorted((one, other) => one - other)[Math.floor(gaps.length / 4)] ?? 0;
}

/** A page knows lines only. A wider gap, an indent or another size of letters begins a paragraph. */
function paragraphsOf(lines: readonly Line[], usualGap: number): string {
  const gaps = gapsOf(lines);
  return lines.reduce((text, line, at) => {
    const before = lines[at - 1];
    if (!before) return line.text.trim();
    const begins =
      gaps[at - 1]! > usualGap * 1.3 ||
      line.left - before.left > line.height * 0.8 ||
      Math.abs(line.height - before.height) > 1;
    return begins ? `${text}\n\n${line.text.trim()}` : joinLines(text, line.text.trim());
  }, '');
}

const IDEOGRAM = String.raw`[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\u3000-\u303f\uff00-\uffef]`;
/** Their words have no blanks between them. */
const AMID_IDEOGRAMS = new RegExp(`${IDEOGRAM}\n${IDEOGRAM}`, 'u');

/** A word that was divided at the end of the line is whole again. */
function joinLines(text: string, next: string): string {
  if (/\p{L}[-\u00ad]$/u.test(text) && /^\p{Ll}/u.test(next)) return text.slice(0, -1) + next;
  return AMID_IDEOGRAMS.test(`${text.slice(-1)}\n${next.slice(0, 1)}`) ? text + next : `${text} ${next}`;
}

function joinPages(text: string, next: string): string {
  if (!text || !next) return text || next;
  return /[\p{L},;-]$/u.test(text) && /^[\p{Ll}\p{Lo}]/u.test(next) ? joinLines(text, next) : `${text}\n\n${next}`;
}
