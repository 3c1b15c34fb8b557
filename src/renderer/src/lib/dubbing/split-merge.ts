import type { DubSegment } from '#shared/wire/dub-line.ts';
import {
  applyAttribution,
  attributionAt,
  clipParts,
  joinTexts,
  keepParts,
  mergedOriginalParts,
  mergedParts,
  partsFor,
} from './attribution.ts';
import { unlessEmpty, withFields } from './line-fields.ts';
import { sourceText } from './line-language.ts';
import { invalidateSpeech, type SegmentPatch } from './patch-segment.ts';
import { insertionSlot } from './timeline.ts';
import { getDubTranslationError } from './translation-errors.ts';

/** What was worked out for the words of one line says nothing about a part of them, or about more. */
const OF_OTHER_WORDS = {
  agent_generated_lang: undefined,
  agent_generated_langs: undefined,
  plan: undefined,
  rate_ratio: undefined,
  rate_error: undefined,
  findings_by_lang: undefined,
} satisfies SegmentPatch;

const changed = (line: DubSegment, fields: SegmentPatch) =>
  invalidateSpeech(withFields(line, { ...OF_OTHER_WORDS, ...fields }));

/** The stretch without the blanks at its ends. */
function trimmedRange(text: string, from: number, to: number) {
  const slice = text.slice(from, to);
  const start = from + slice.length - slice.trimStart().length;
  return { text: slice.trim(), from: start, to: start + slice.trim().length };
}

/** Cuts a line at a place in its text, and its time in proportion. Null where a half would be empty. */
export function splitLine(line: DubSegment, caret: number): [DubSegment, DubSegment] | null {
  const { text } = line;
  if (text.length < 2) return null;
  const position = Math.min(Math.max(caret, 1), text.length - 1);
  const share = position / text.length;
  const cut = line.start + (line.end - line.start) * share;
  const parts = partsFor(line);
  const half = (suffix: string, [from, to]: [number, number], ofTime: number, timing: SegmentPatch) => {
    const range = trimmedRange(text, from, to);
    const kept = keepParts(clipParts(parts, range.from, range.to));
    const copy = changed(line, {
      ...timing,
      id: `${line.id}${suffix}`,
      text: range.text,
      text_original: range.text,
      translations: undefined,
      merge_parts: kept,
      merge_parts_original: kept,
      original_duration: line.original_duration && line.original_duration * ofTime,
    });
    return applyAttribution(copy, attributionAt(parts, range.from));
  };
  const left = half('_a', [0, position], share, { end: cut });
  const right = half('_b', [position, text.length], 1 - share, { start: cut });
  return left.text && right.text ? [left, right] : null;
}

const firstLength = (line: DubSegment) => line.original_duration || line.end - line.start;

const HALF_TRANSLATED = 'only a part of it is translated';

/** A line without a translation is spoken in its source's words where that was accepted, or where there are none. */
function wordsIn(line: DubSegment, code: string): string | undefined {
  const source = sourceText(line);
  return line.translations?.[code] ?? (line.skipped_langs?.includes(code) || !source.trim() ? source : undefined);
}

/** A language that one of the lines lacks has failed for both: else half of the words would be missing unnoticed. */
function joinedLanguages(first: DubSegment, second: DubSegment): SegmentPatch {
  const pair = [first, second];
  const codes = pair.flatMap((line) => [
    ...Object.keys({ ...line.translations, ...line.translate_errors }),
    ...(line.skipped_langs ?? []),
  ]);
  const translations: Record<string, string> = {};
  const errors: Record<string, string> = {};
  const skipped: string[] = [];
  for (const code of new Set(codes)) {
    const [one, other] = pair.map((line) => wordsIn(line, code));
    const whole = one !== undefined && other !== undefined;
    if (whole && pair.every((line) => line.translations?.[code] === undefined)) skipped.push(code);
    else if (whole) translations[code] = joinTexts(one, other);
    const error = pair.map((line) => getDubTranslationError(line, code)).find(Boolean);
    if (error || !whole) errors[code] = error ?? HALF_TRANSLATED;
  }
  return {
    translations: unlessEmpty(translations),
    translate_errors: unlessEmpty(errors),
    translate_error: first.translate_error ?? second.translate_error,
    translation_skipped: skipped.length > 0 || undefined,
    skipped_langs: unlessEmpty(skipped),
  };
}

/** Two neighbours as one line of the first one's voice. Its parts remember the second speaker. */
export const mergeLines = (first: DubSegment, second: DubSegment): DubSegment =>
  changed(first, {
    text: joinTexts(first.text, second.text),
    text_original: joinTexts(sourceText(first), sourceText(second)),
    // A line that was added may begin behind its successor.
    start: Math.min(first.start, second.start),
    end: Math.max(first.end, second.end),
    ...joinedLanguages(first, second),
    merge_parts: mergedParts(first, second),
    merge_parts_original: mergedOriginalParts(first, second),
    original_duration:
      first.original_duration || second.original_duration ? firstLength(first) + firstLength(second) : undefined,
  });

function nextSegmentId(lines: readonly DubSegment[], id: string): string {
  const taken = new Set(lines.map((line) => String(line.id)));
  let next = `${id}_new`;
  for (let number = 2; taken.has(next); number++) next = `${id}_new${number}`;
  return next;
}

/** A silent line behind another one, in its voice. */
export function lineAfter(lines: readonly DubSegment[], index: number): DubSegment {
  const { id, speaker_id, profile_id, target_lang } = lines[index]!;
  return withFields<DubSegment>(
    { id: nextSegmentId(lines, id), ...insertionSlot(lines[index], lines[index + 1]), text: '', text_original: '' },
    { speaker_id, profile_id, target_lang },
  );
}
