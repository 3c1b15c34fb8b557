import type { SsmlLiteSegment } from './reading-tags.ts';
import { cutAt, EMOTION_TOKEN } from './tokens.ts';

const LONGEST = 200;

export interface FeltSegment extends SsmlLiteSegment {
  emotion: string | null;
}

/** What a cue says, or null where it ends the one before. */
export function emotionValue(raw: string): string | null {
  const value = raw.replace(/[ \t\r\n]+/g, ' ').trim();
  return Array.from(value).slice(0, LONGEST).join('').trim() || null;
}

/** The segments cut at their cues, and the emotion that goes on after them. */
export function splitEmotions(
  segments: readonly SsmlLiteSegment[],
  emotion: string | null,
): { segments: FeltSegment[]; emotion: string | null } {
  const pieces: FeltSegment[] = [];
  let felt = emotion;
  for (const segment of segments)
    for (const [text, token] of cutAt(segment.text, EMOTION_TOKEN)) {
      pieces.push({ ...segment, text, emotion: felt });
      if (token) felt = emotionValue(token[1]!);
    }
  return { segments: pieces, emotion: felt };
}
