import { castSpeakers, castVoices } from '#page/lib/dubbing/cast.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { isTranslationBegun, isUntranslated } from '#page/lib/dubbing/progress.ts';
import { getDubTranslationError } from '#page/lib/dubbing/translation-errors.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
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

const isChanged = (line: DubSegment, code: string | undefined) =>
  Boolean(line.text_original && line.text_original !== line.text) ||
  Boolean(getDubTranslationError(line, code) || line.translate_degraded || line.translation_skipped);

function factsOf(lines: readonly DubSegment[], code: string | undefined, begun: boolean): LineFacts {
  const facts = { count: lines.length, translated: 0, untranslated: 0, failed: 0, blank: false, changed: false };
  for (const line of lines) {
    if (code && line.translations?.[code]?.trim()) facts.translated++;
    if (code && begun && isUntranslated(line, code)) facts.untranslated++;
    if (code && getDubTranslationError(line, code)) facts.failed++;
    facts.blank ||= !line.text.trim();
    facts.changed ||= isChanged(line, code);
  }
  return facts;
}

const steadyFacts = steady(factsOf);
const steadySpeakers = steady((lines: readonly DubSegment[]) => castSpeakers(lines));
const steadyVoices = steady(castVoices);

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

const keepsTime = (one: DubSegment, other: DubSegment | undefined) =>
  one === other ||
  (one.id === other?.id && one.start === other.start && one.end === other.end && one.speaker_id === other.speaker_id);

let timed: readonly DubSegment[] = [];
function timedLines(lines: readonly DubSegment[]): readonly DubSegment[] {
  if (lines.length !== timed.length || !lines.every((line, index) => keepsTime(line, timed[index]))) timed = lines;
  return timed;
}

/** The lines for whoever reads only when they are spoken, and by whom: their words may be older ones. */
export const useTimedLines = (): readonly DubSegment[] => useDub(({ segments }) => timedLines(segments));
