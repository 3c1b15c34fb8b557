import { castSpeakers, castVoices } from '#page/lib/dubbing/cast.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { type DubLine, isRestorable, textIn, wordsIn } from '#page/lib/dubbing/line.ts';
import { isTranslationBegun, isUntranslated } from '#page/lib/dubbing/progress.ts';
import { steady } from './steady.ts';

export interface LineFacts {
  /** How many lines there are. */
  count: number;
  /** Into the language that shows. */
  translated: number;
  /** What a translation that is begun has left out. */
  untranslated: number;
  failed: number;
  /** A line has nothing to say. */
  blank: boolean;
  /** Another text than the source's shows somewhere, or the trace of a translation into that language. */
  changed: boolean;
}

function factsOf(lines: readonly DubLine[], code: string | undefined, begun: boolean): LineFacts {
  const facts = { count: lines.length, translated: 0, untranslated: 0, failed: 0, blank: false, changed: false };
  for (const line of lines) {
    const { text, error } = wordsIn(line, code);
    if (text?.trim()) facts.translated++;
    if (code && begun && isUntranslated(line, code)) facts.untranslated++;
    if (error) facts.failed++;
    facts.blank ||= !textIn(line, code).trim();
    facts.changed ||= isRestorable(line, code);
  }
  return facts;
}

const steadyFacts = steady(factsOf);
const steadySpeakers = steady((lines: readonly DubLine[]) => castSpeakers(lines));
const steadyVoices = steady((lines: readonly DubLine[]) => [...castVoices(lines).values()]);

export const useTranslationBegun = (code: string | undefined): boolean =>
  useDub((session) => code !== undefined && isTranslationBegun(session, code));

/** What is true of all lines together. */
export function useLineFacts(code: string | undefined): LineFacts {
  const begun = useTranslationBegun(code);
  return useDub(({ segments }) => steadyFacts(segments, code, begun));
}

export const useSpeakers = (): readonly string[] => useDub(({ segments }) => steadySpeakers(segments));

/** The voice of each of them. */
export const useCastVoices = (): readonly string[] => useDub(({ segments }) => steadyVoices(segments));

const keepsTime = (one: DubLine, other: DubLine | undefined) =>
  one === other ||
  (one.id === other?.id && one.start === other.start && one.end === other.end && one.speaker_id === other.speaker_id);

let timed: readonly DubLine[] = [];
function timedLines(lines: readonly DubLine[]): readonly DubLine[] {
  if (lines.length !== timed.length || !lines.every((line, index) => keepsTime(line, timed[index]))) timed = lines;
  return timed;
}

/** The lines for whoever reads only when they are spoken, and by whom: their words may be older ones. */
export const useTimedLines = (): readonly DubLine[] => useDub(({ segments }) => timedLines(segments));
