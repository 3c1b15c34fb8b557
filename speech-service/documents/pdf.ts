import { getDocumentProxy } from 'unpdf';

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
    let text = '';
    for (let page = 1; page <= numPages; page++) text = joinPages(text, paragraphsOf(await getPage(page)));
    return text || undefined;
  } catch {
    return undefined;
  }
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
