import type { Attribution, DubSegment, MergePart } from '#shared/wire/dub-line.ts';
import { sourceText } from './line-language.ts';

/**
 * Who speaks a line and how, as against what is said. A merged line remembers it for each of its parts, so that a later
 * split gives nobody's words to another voice.
 */
export const ATTRIBUTION_FIELDS = ['speaker_id', 'profile_id', 'direction', 'gain', 'target_lang'] as const;

export const attributionOf = (line: Attribution): Attribution =>
  Object.fromEntries(ATTRIBUTION_FIELDS.flatMap((field) => (line[field] == null ? [] : [[field, line[field]]])));

/** A field that the attribution lacks is taken from the line, too: it was the other speaker's. */
export function applyAttribution<Line extends Attribution>(line: Line, attribution: Attribution): Line {
  const own = Object.entries(line).filter(([field]) => !(ATTRIBUTION_FIELDS as readonly string[]).includes(field));
  return { ...Object.fromEntries(own), ...attributionOf(attribution) } as Line;
}

const partsOf = (stored: unknown, line: DubSegment, length: number): MergePart[] => {
  const parts = Array.isArray(stored) ? stored.filter((part: MergePart | null) => part !== null) : [];
  return parts.length > 0 ? parts : [{ textStart: 0, textEnd: length, ...attributionOf(line) }];
};

export const partsFor = (line: DubSegment): MergePart[] => partsOf(line.merge_parts, line, line.text.length);
/** The same in offsets of the source's words. */
export const originalPartsFor = (line: DubSegment): MergePart[] =>
  partsOf(line.merge_parts_original, line, sourceText(line).length);

/** The texts of two lines as one, and how far the parts of each are to be moved in it. */
function joined(first: string, second: string) {
  const raw = first ? `${first} ${second}` : second;
  const lead = raw.length - raw.trimStart().length;
  return { text: raw.trim(), firstShift: -lead, secondShift: raw.length - second.length - lead };
}

export const joinTexts = (first: string, second: string): string => joined(first, second).text;

function joinParts(first: string, second: string, firstParts: MergePart[], secondParts: MergePart[]): MergePart[] {
  const { text, firstShift, secondShift } = joined(first, second);
  const within = (offset: number) => Math.min(Math.max(offset, 0), text.length);
  const moved = (parts: MergePart[], shift: number) =>
    parts.map((part) => ({
      ...part,
      textStart: within(part.textStart + shift),
      textEnd: within(part.textEnd + shift),
    }));
  return [...moved(firstParts, firstShift), ...moved(secondParts, secondShift)];
}

export const mergedParts = (first: DubSegment, second: DubSegment): MergePart[] =>
  joinParts(first.text, second.text, partsFor(first), partsFor(second));
export const mergedOriginalParts = (first: DubSegment, second: DubSegment): MergePart[] =>
  joinParts(sourceText(first), sourceText(second), originalPartsFor(first), originalPartsFor(second));

/** The parts of a stretch of the text, in offsets of the stretch. */
export const clipParts = (parts: readonly MergePart[], from: number, to: number): MergePart[] =>
  parts.flatMap((part) => {
    const textStart = Math.max(part.textStart, from) - from;
    const textEnd = Math.min(part.textEnd, to) - from;
    return textEnd > textStart ? [{ ...part, textStart, textEnd }] : [];
  });

/** A single part says nothing that the line doesn't. */
export const keepParts = (parts: MergePart[]): MergePart[] | undefined => (parts.length > 1 ? parts : undefined);

/** The blank between two parts is of the last one, and what lies before all of them of the first. */
export function attributionAt(parts: readonly MergePart[], offset: number): Attribution {
  const covering = parts.find(({ textStart, textEnd }) => textStart <= offset && offset < textEnd);
  const nearest = parts[0] && offset < parts[0].textStart ? parts[0] : parts.at(-1);
  return attributionOf(covering ?? nearest ?? {});
}
