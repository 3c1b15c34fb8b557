import type { LyricsTimeline, TimedWord } from '#page/lib/longform/lyrics-timeline.ts';

/** What is drawn at once: a chapter, or as much of a long one as stays quick. */
export interface Passage {
  key: string;
  /** The chapter that it begins. */
  chapter: number | null;
  first: number;
  /** The place after its last word. */
  end: number;
}

const LONGEST = 250;
const ENDS_SENTENCE = /[.!?…。！？]["'”’»)\]]*$/;

function cutBefore(words: readonly TimedWord[], from: number, end: number): number {
  if (end - from <= LONGEST) return end;
  for (let at = from + LONGEST; at > from + LONGEST / 2; at--) if (ENDS_SENTENCE.test(words[at - 1]!.text)) return at;
  return from + LONGEST;
}

export function passagesOf({ chapters, words }: LyricsTimeline): Passage[] {
  const passages: Passage[] = [];
  for (const [chapter, { wordStart, wordCount }] of chapters.entries()) {
    const last = wordStart + wordCount;
    let first = wordStart;
    do {
      const end = cutBefore(words, first, last);
      passages.push({ key: `${chapter}.${first}`, chapter: first === wordStart ? chapter : null, first, end });
      first = end;
    } while (first < last);
  }
  return passages;
}
