/*
 * Splits text at its reading tags into segments that carry their own speed, spelling and emphasis.
 * A stack of open tags decides how each stretch is read, and neighbours read alike are joined
 * again.
 */
import { cutAt, READING_TAG } from './tokens.ts';

type ReadingTag = 'slow' | 'fast' | 'emphasis' | 'spell';

/**
 * Speeds don't multiply: emphasis inside slow gives 0.92. Having no entry, spell keeps the speed
 * around it.
 */
const SPEEDS: Partial<Record<ReadingTag, number>> = { slow: 0.85, fast: 1.15, emphasis: 0.92 };

interface Delivery {
  /** null: as the text around it. */
  speed: number | null;
  spell: boolean;
  emphasis: boolean;
}

export interface SsmlLiteSegment extends Delivery {
  text: string;
}

/** How text inside these open tags is read, the innermost last. */
export const resolve = (stack: readonly ReadingTag[]): Delivery => ({
  speed: stack.reduce<number | null>((speed, tag) => SPEEDS[tag] ?? speed, null),
  spell: stack.includes('spell'),
  emphasis: stack.includes('emphasis'),
});

const alike = (one: Delivery, other: Delivery): boolean =>
  one.speed === other.speed && one.spell === other.spell && one.emphasis === other.emphasis;

export function parseSsmlLite(text: string): SsmlLiteSegment[] {
  const segments: SsmlLiteSegment[] = [];
  const open: ReadingTag[] = [];
  for (const [before, token] of cutAt(text, READING_TAG)) {
    if (before) {
      const delivery = resolve(open);
      const last = segments.at(-1);
      if (last && alike(last, delivery)) last.text += before;
      else segments.push({ text: before, ...delivery });
    }
    if (!token) break;
    const tag = token[2]!.toLowerCase() as ReadingTag;
    // A closing tag takes out the innermost open one of its kind, even beneath others: when slow
    // ends after fast was opened, fast stays. With none open it does nothing.
    if (!token[1]) open.push(tag);
    else if (open.includes(tag)) open.splice(open.lastIndexOf(tag), 1);
  }
  return segments;
}
