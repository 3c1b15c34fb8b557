import { getDocumentProxy } from 'unpdf';
import { writeManuscript } from '#shared/utils/manuscript/write-manuscript.ts';

interface Line {
  text: string;
  left: number;
  top: number;
  height: number;
}

/** The running text of a document; `undefined` when it is locked, broken, or holds pictures of its pages only. */
export async function readPdf(content: Uint8Array): Promise<string | undefined> {
  try {
    const { numPages, getPage } = await open(content);
    const pages: Line[][] = [];
    for (let page = 1; page <= numPages; page++) pages.push(await getPage(page));
    const text = withoutMargins(pages)
      .map(withoutContents)
      .reduce((all, lines) => joinPages(all, paragraphsOf(lines)), '');
    return writeManuscript(text.split('\n\n').map((paragraph) => ({ text: paragraph, level: 0 }))) || undefined;
  } catch {
    return undefined;
  }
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

async function open(content: Uint8Array) {
  const document = await getDocumentProxy(new Uint8Array(content), { verbosity: 0 });
  const getPage = async (number: number) => {
    const page = await document.getPage(number);
    const { items } = await page.getTextContent();
    page.cleanup();
    return linesOf(items.filter((item) => 'str' in item));
  };
  return { numPages: document.numPages, getPage };
}

interface Piece {
  str: string;
  /** Its last two numbers are the place on the page, from the lower left corner. */
  transform: number[];
  height: number;
  hasEOL: boolean;
}

function linesOf(pieces: readonly Piece[]): Line[] {
  const lines: Line[] = [];
  let line: Line | undefined;
  for (const { str, transform, height, hasEOL } of pieces) {
    if (str.trim()) {
      if (!line) lines.push((line = { text: '', left: transform[4] ?? 0, top: transform[5] ?? 0, height }));
      line.text += str;
    } else if (line) line.text += str;
    if (hasEOL) line = undefined;
  }
  return lines;
}

/** A page knows lines only. A wider gap, an indent or another size of letters begins a paragraph. */
function paragraphsOf(lines: readonly Line[]): string {
  const gaps = lines.slice(1).map(({ top }, before) => lines[before]!.top - top);
  const usualGap =
    gaps.filter((gap) => gap > 0).toSorted((one, other) => one - other)[Math.floor(gaps.length / 4)] ?? 0;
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

/** A word that was divided at the end of the line is whole again. */
function joinLines(text: string, next: string): string {
  return /\p{L}[-\u00ad]$/u.test(text) && /^\p{Ll}/u.test(next) ? text.slice(0, -1) + next : `${text} ${next}`;
}

function joinPages(text: string, next: string): string {
  if (!text || !next) return text || next;
  return /[\p{L},;-]$/u.test(text) && /^\p{Ll}/u.test(next) ? joinLines(text, next) : `${text}\n\n${next}`;
}
