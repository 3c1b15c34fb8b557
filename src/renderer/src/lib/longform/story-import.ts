import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';

export const SPLIT_MODES = ['sentences', 'paragraphs', 'chapters'] as const;
export type SplitMode = (typeof SPLIT_MODES)[number];
export const DEFAULT_SPLIT_MODE: SplitMode = 'paragraphs';

const DEFAULT_CHARACTERS = 180;
const FEWEST_CHARACTERS = 40;
const MOST_CHARACTERS = 2000;

interface TextBlock {
  heading?: string;
  body: string;
}

/** The text cut at its chapter lines. */
function toBlocks(text: string | null | undefined): TextBlock[] {
  const blocks: { heading?: string; rows: string[] }[] = [{ rows: [] }];
  for (const row of (text ?? '').split(/\r\n?|\n/))
    if (isChapterLine(row)) blocks.push({ heading: row.trim(), rows: [] });
    else blocks.at(-1)!.rows.push(row);
  return blocks.map(({ rows, ...block }) => ({ ...block, body: rows.join('\n').trim() }));
}

const pieces = (body: string, at: RegExp): string[] =>
  body
    .split(at)
    .map((piece) => piece.trim())
    .filter(Boolean);

/** What can't be cut: markup, and the point of a number. */
const SOLID = /\[[^[\]]*\]|(?<=\d)\.(?=\d)/g;

/** Where the last character of this kind stands in the later part of a window; -1 for none. */
function lastWithin(window: string, lowest: number, kind: RegExp): number {
  for (let at = window.length - 1; at > lowest; at--) if (kind.test(window[at]!)) return at;
  return -1;
}

/** Pieces of limited size that end with a sentence, or at least between words. */
function splitIntoChunks(text: string, maxChars?: number): string[] {
  const script = text.replaceAll('\r\n', '\n').trim();
  const shape = script.replace(SOLID, (solid) => 'x'.repeat(solid.length));
  const cap = Math.min(MOST_CHARACTERS, Math.max(FEWEST_CHARACTERS, Math.trunc(Number(maxChars)) || 0));
  const lowest = Math.floor(cap * 0.4);
  const chunks: string[] = [];
  let from = 0;
  while (script.length - from > cap) {
    const window = shape.slice(from, from + cap);
    const sentence = lastWithin(window, lowest, /[.!?。！？]/) + 1;
    const cut = sentence || lastWithin(window, lowest, /\s/);
    let end = from + (cut > 0 ? cut : cap);
    if (/[\ud800-\udbff]/.test(script[end - 1]!)) end--;
    chunks.push(script.slice(from, end).trim());
    from = end;
  }
  return [...chunks, script.slice(from).trim()].filter(Boolean);
}

function splitBody(body: string, mode: SplitMode, maxChars = DEFAULT_CHARACTERS): string[] {
  if (mode === 'chapters') return [body];
  if (mode === 'sentences') return splitIntoChunks(body, maxChars);
  const paragraphs = pieces(body, /\n[ \t]*\n+/);
  return paragraphs.length === 1 ? pieces(body, /\n/) : paragraphs;
}

/** The lines of a story that a text becomes. A chapter's title is always one of its own. */
export const splitStoryText = (text: string, mode: SplitMode = DEFAULT_SPLIT_MODE, maxChars?: number): string[] =>
  toBlocks(text).flatMap(({ heading, body }) => [
    ...(heading ? [heading] : []),
    ...(body ? splitBody(body, mode, maxChars) : []),
  ]);
