import { literally } from '#shared/utils/literally.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';

/** Where a line is searched. Only what it says can be replaced, never the source's words. */
export type SearchedField = 'text' | 'text_original';

export interface SegmentMatch {
  id: string;
  field: SearchedField;
  start: number;
  /** The place after its last letter. */
  end: number;
}

type Line = Pick<DubSegment, 'id' | 'text' | 'text_original'>;

/** Finds the words as they are written, but in capitals or small letters; null when there are none. */
export function queryPattern(query: string): RegExp | null {
  const words = query.trim();
  return words ? new RegExp(literally(words), 'giu') : null;
}

export const collectFieldMatches = (
  id: string,
  field: SearchedField,
  value: string | undefined,
  pattern: RegExp,
): SegmentMatch[] =>
  value
    ? Array.from(value.matchAll(pattern), ({ 0: found, index }) => ({
        id,
        field,
        start: index,
        end: index + found.length,
      }))
    : [];

/** In the order in which they are read. */
export function collectMatches(lines: readonly Line[], query: string): SegmentMatch[] {
  const pattern = queryPattern(query);
  if (!pattern) return [];
  return lines.flatMap(({ id, text, text_original: original }) => [
    ...collectFieldMatches(id, 'text', text, pattern),
    ...(original === text ? [] : collectFieldMatches(id, 'text_original', original, pattern)),
  ]);
}

/** Goes round at both ends; -1 when there is nowhere to go. */
export const nextMatchIndex = (count: number, current: number, delta: number): number =>
  count > 0 ? (((current + delta) % count) + count) % count : -1;

export function replaceAllInText(text: string, query: string, replacement: string): { text: string; count: number } {
  const pattern = queryPattern(query);
  let count = 0;
  if (!pattern) return { text, count };
  const replaced = text.replaceAll(pattern, () => {
    count++;
    return replacement;
  });
  return { text: replaced, count };
}

export interface TextUpdate {
  id: string;
  text: string;
}

/** One occurrence, as long as the line still has it. */
export function replaceMatch(lines: readonly Line[], match: SegmentMatch, replacement: string): TextUpdate | null {
  const text = lines.find(({ id }) => id === match.id)?.text;
  if (match.field !== 'text' || text === undefined || match.end > text.length) return null;
  return { id: match.id, text: text.slice(0, match.start) + replacement + text.slice(match.end) };
}

/** Every occurrence in what the lines say: the texts that change by it, and how many occurrences there were. */
export function replaceAllMatches(lines: readonly Line[], query: string, replacement: string) {
  const updates: TextUpdate[] = [];
  let total = 0;
  for (const line of lines) {
    const { text, count } = replaceAllInText(line.text, query, replacement);
    total += count;
    if (text !== line.text) updates.push({ id: line.id, text });
  }
  return { updates, count: total };
}
