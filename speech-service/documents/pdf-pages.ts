import { getDocumentProxy } from 'unpdf';
import { characterMaps } from './character-maps.ts';

export interface Line {
  text: string;
  left: number;
  top: number;
  height: number;
}

/** A title in the document's outline, and where it leads. */
export interface Bookmark {
  title: string;
  /** From 1, the highest. */
  level: number;
  page: number;
  /** The height on that page; `undefined` for its start. */
  top: number | undefined;
}

export interface PdfPages {
  pages: Line[][];
  bookmarks: Bookmark[];
  /** Letters are missing, for this computer can't tell what their fonts show. */
  lacksMaps: boolean;
}

type Document = Awaited<ReturnType<typeof getDocumentProxy>>;

/** The lines of each page, as far as letters can be read. Fails for a document that is locked or broken. */
export async function readPages(content: Uint8Array): Promise<PdfPages> {
  let lacksMaps = false;
  const document = await getDocumentProxy(new Uint8Array(content), {
    verbosity: 0,
    BinaryDataFactory: characterMaps(() => (lacksMaps = true)),
    cMapPacked: false,
    useWorkerFetch: false,
  });
  try {
    const pages: Line[][] = [];
    for (let number = 1; number <= document.numPages; number++) {
      const page = await document.getPage(number);
      const { items } = await page.getTextContent();
      page.cleanup();
      pages.push(linesOf(items.filter((item) => 'str' in item)));
    }
    return { pages, bookmarks: await bookmarksOf(document), lacksMaps };
  } finally {
    await document.loadingTask.destroy();
  }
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

type Outline = Awaited<ReturnType<Document['getOutline']>>;

async function bookmarksOf(document: Document): Promise<Bookmark[]> {
  const bookmarks: Bookmark[] = [];
  const add = async (entries: Outline, level: number) => {
    for (const { title, dest, items } of entries ?? []) {
      const place = await placeOf(document, dest).catch(() => undefined);
      if (place && title.trim()) bookmarks.push({ title: title.replaceAll(/\s+/g, ' ').trim(), level, ...place });
      await add(items, level + 1);
    }
  };
  await add(await document.getOutline().catch(() => null as unknown as Outline), 1);
  return bookmarks;
}

/** How a place names its height: the name of the view, and which of its numbers it is. */
const HEIGHTS: Record<string, number> = { XYZ: 3, FitH: 2, FitBH: 2, FitR: 5 };

async function placeOf(document: Document, dest: string | unknown[] | null) {
  const place: unknown = typeof dest === 'string' ? await document.getDestination(dest) : dest;
  if (!Array.isArray(place)) return undefined;
  const [page, view] = place as [Parameters<Document['getPageIndex']>[0] | number, { name: string } | undefined];
  const top: unknown = place[HEIGHTS[view?.name ?? ''] ?? -1];
  return {
    page: typeof page === 'number' ? page : await document.getPageIndex(page),
    top: typeof top === 'number' ? top : undefined,
  };
}
