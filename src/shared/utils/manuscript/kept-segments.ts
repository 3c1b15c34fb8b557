import type { FeltSegment } from './emotions.ts';

export interface KeptSegment {
  text: string;
  speed: number | null;
  emotion: string | null;
  /** How it meets the next one; the last has none. */
  join?: 'paragraph' | 'continue';
}

/** Each character on its own, as letters are read out. */
export function spellOut(text: string): string {
  const characters = new Intl.Segmenter().segment(text.replace(/\s+/g, ''));
  return Array.from(characters, ({ segment }) => segment).join(' ');
}

const BLANK_LINE = /\n[ \t]*\n/;
const leadingSpace = (text: string): string => text.slice(0, text.length - text.trimStart().length);
const trailingSpace = (text: string): string => text.slice(text.trimEnd().length);

/** The segments that hold something to speak. */
export function keptSegments(segments: readonly FeltSegment[], defaultSpeed: number | null): KeptSegment[] {
  const kept: KeptSegment[] = [];
  let gap = '';
  for (const { text: written, speed, spell, emotion } of segments) {
    const text = written.trim();
    if (!text) {
      gap += written;
      continue;
    }
    const previous = kept.at(-1);
    if (previous) previous.join = BLANK_LINE.test(gap + leadingSpace(written)) ? 'paragraph' : 'continue';
    kept.push({ text: spell ? spellOut(text) : text, speed: speed ?? defaultSpeed, emotion });
    gap = trailingSpace(written);
  }
  return kept;
}
