import type { Attribution, MergePart } from '#shared/wire/dub-line.ts';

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

/** For words that somebody has edited: they are the line's own speaker's, but the others stay in the cast. */
export const speakersOnly = (parts: MergePart[] | undefined): MergePart[] | undefined =>
  parts?.map((part) => ({ ...part, textStart: 0, textEnd: 0 }));

/** Who says which words of this text of a line, where its `stored` parts tell. */
export function partsOf(line: Attribution, text: string, stored: unknown): MergePart[] {
  const parts = Array.isArray(stored) ? stored.filter((part: MergePart | null) => part !== null) : [];
  return parts.some(({ textStart, textEnd }) => textEnd > textStart)
    ? parts
    : [{ textStart: 0, textEnd: text.length, ...attributionOf(line) }];
}

/** A text with who says which of its words. */
export interface Attributed {
  text: string;
  parts: readonly MergePart[];
}

export function joinTexts(first: Attributed, second: Attributed): { text: string; parts: MergePart[] } {
  const raw = first.text ? `${first.text} ${second.text}` : second.text;
  const text = raw.trim();
  const lead = raw.length - raw.trimStart().length;
  const within = (offset: number) => Math.min(Math.max(offset, 0), text.length);
  const moved = (parts: readonly MergePart[], shift: number) =>
    parts.map((part) => ({
      ...part,
      textStart: within(part.textStart + shift),
      textEnd: within(part.textEnd + shift),
    }));
  return {
    text,
    parts: [...moved(first.parts, -lead), ...moved(second.parts, raw.length - second.text.length - lead)],
  };
}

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
