import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { DubQcResult } from '#shared/wire/dubbing.ts';
import { translationTargetLabel } from '../languages/language-codes.ts';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { assignSpeakerProfile, castParts } from './cast.ts';
import { dubSession, patch as patchSession } from './dub-session.ts';
import { commitSegmentEdit } from './edit-history.ts';
import { dubSourceLanguage, isSameLanguage } from './languages.ts';
import { NO_FINDINGS, NO_TIME_PLAN } from './findings.ts';
import { unlessEmpty, withFields } from './line-fields.ts';
import { sourceText, withWords } from './line-language.ts';
import { invalidateQc, invalidateSpeech, patchSegment, type SegmentPatch } from './patch-segment.ts';
import { setDubTarget } from './session-settings.ts';
import { lineAfter, mergeLines, splitLine } from './split-merge.ts';
import { commitMoveResize, type Timing } from './timeline.ts';
import { getDubTranslationError } from './translation-errors.ts';

const currentLines = () => dubSession.getState().segments;

/** One step for all lines that the change gives anew; none when there are none. */
function commitEach(change: (line: DubSegment) => DubSegment): number {
  const lines = currentLines();
  const next = lines.map(change);
  const count = next.filter((line, index) => line !== lines[index]).length;
  return count > 0 && commitSegmentEdit(next) ? count : 0;
}

/** Puts others in the place of one line or more. */
function replaceLines(index: number, count: number, lines: DubSegment[], historyGroup?: string): boolean {
  // `toSpliced` takes much longer for thousands of lines.
  const next = currentLines().slice();
  next.splice(index, count, ...lines);
  return commitSegmentEdit(next, historyGroup);
}

/** Where the last line was that somebody edited: most often the next letter goes there, too. */
let lastIndex = -1;
function indexOf(id: string): number {
  const lines = currentLines();
  if (lines[lastIndex]?.id !== id) lastIndex = lines.findIndex((line) => line.id === id);
  return lastIndex;
}

const differs = (line: DubSegment, patch: SegmentPatch) =>
  Object.entries(patch).some(([field, value]) => line[field] !== value);

export function editDubSegment(id: string, patch: SegmentPatch, options: { historyGroup?: string } = {}): void {
  const index = indexOf(id);
  const line = currentLines()[index];
  if (line && differs(line, patch)) replaceLines(index, 1, [patchSegment(line, patch)], options.historyGroup);
}

export function editDubSegments(ids: ReadonlySet<string>, patch: SegmentPatch): void {
  if (!currentLines().some((line) => ids.has(line.id) && differs(line, patch))) return;
  commitEach((line) => (ids.has(line.id) ? patchSegment(line, patch) : line));
}

/** Casts a speaker with a voice, "" being the session's own. */
export function assignDubSpeakerProfile(speaker: string, voice: string): void {
  const lines = currentLines();
  const recast = assignSpeakerProfile(lines, speaker, voice);
  const next = recast.map((line, index) => (line === lines[index] ? line : invalidateSpeech(line)));
  if (next.some((line, index) => line !== lines[index])) commitSegmentEdit(next);
}

/** The voice that each speaker is cast with: that of their first line, or of their first part of a merged one. */
function castVoices(lines: readonly DubSegment[]): ReadonlyMap<string | undefined, string> {
  const voices = new Map<string | undefined, string>();
  for (const { speaker_id: speaker, profile_id: voice = '' } of [...lines, ...lines.flatMap(castParts)])
    if (speaker && !voices.has(speaker)) voices.set(speaker, voice);
  return voices;
}

/** Gives lines to another speaker. A voice that was picked for a line itself stays. */
export function setDubSegmentsSpeaker(ids: ReadonlySet<string>, speaker: string): void {
  const name = speaker.trim();
  if (!name) return;
  const voices = castVoices(currentLines());
  commitEach((line) => {
    if (!ids.has(line.id) || line.speaker_id === name) return line;
    const before = line.speaker_id || 'Speaker 1';
    const own = line.profile_id ?? '';
    const follows = !own || own === autoProfileId(before) || own === voices.get(before);
    return patchSegment(line, { speaker_id: name, ...(follows && { profile_id: voices.get(name) || undefined }) });
  });
}

/** Whether writing under this language translates. Before the first translation it corrects the film's words. */
function isTranslatedInto(code: string | undefined): boolean {
  const { segments, sourceLanguage, sourceLang } = dubSession.getState();
  if (!code || isSameLanguage(code, dubSourceLanguage(sourceLanguage, sourceLang))) return false;
  return segments.some(({ translations = {} }) => Object.keys(translations).length > 0);
}

/** The edit by which a line says something else: in the language that it shows, or else in its source. */
export function textEdit(
  line: DubSegment,
  text: string,
  code?: string,
  translating = isTranslatedInto(code),
): SegmentPatch {
  const translates = (language: string) =>
    translating || line.translations?.[language] !== undefined || getDubTranslationError(line, language) !== undefined;
  return code && translates(code)
    ? { text, translations: { ...line.translations, [code]: text } }
    : { text, text_original: text, translations: undefined };
}

/** How many lines have changed. */
export function replaceDubSegmentTexts(updates: readonly { id: string; text: string }[], code?: string): number {
  const texts = new Map(updates.map(({ id, text }) => [String(id), text]));
  const translating = isTranslatedInto(code);
  return commitEach((line) => {
    const text = texts.get(String(line.id));
    return text === undefined || text === line.text
      ? line
      : patchSegment(line, textEdit(line, text, code, translating));
  });
}

const errorsWithout = (line: DubSegment, code: string) =>
  unlessEmpty(Object.fromEntries(Object.entries(line.translate_errors ?? {}).filter(([other]) => other !== code)));

export interface TranslationRow {
  id: string;
  matched: boolean;
  after?: string;
}

/** Pasted translations. The source's words stay, so that later ones still begin with them. */
export function applyDubTranslationRows(code: string, rows: readonly TranslationRow[]): boolean {
  const usable = rows.filter(({ matched, after }) => matched && after?.trim());
  const texts = new Map(usable.map(({ id, after }) => [String(id), after!.trim()]));
  if (!code) return false;
  const changedLines = commitEach((line) => {
    const text = texts.get(String(line.id));
    const settled = text === line.text && text === line.translations?.[code] && !getDubTranslationError(line, code);
    if (text === undefined || settled) return line;
    const translations = { ...line.translations, [code]: text };
    return patchSegment(line, { text, translations, translate_errors: errorsWithout(line, code) });
  });
  return changedLines > 0;
}

/** Accepts the lines that could not be translated as they are. */
export function skipFailedDubTranslations(code: string): void {
  if (!code) return;
  commitEach((line) => {
    const failed = line.translate_errors ? Object.hasOwn(line.translate_errors, code) : line.translate_error;
    if (!failed) return line;
    return withFields(line, {
      translate_error: undefined,
      translate_errors: errorsWithout(line, code),
      translation_skipped: true,
      skipped_langs: [...(line.skipped_langs ?? []), code],
    });
  });
}

/** Speaks the source's own words, in its own language. */
export function keepDubSourceText(chosenSource?: string): void {
  const { segments, sourceLang } = dubSession.getState();
  const code = dubSourceLanguage(chosenSource, sourceLang)?.toLowerCase();
  const label = translationTargetLabel(code);
  const next = segments.map((line) =>
    withFields(withWords(line, sourceText(line)), {
      ...NO_FINDINGS,
      translations: undefined,
      translate_error: undefined,
      translate_errors: undefined,
      agent_generated_lang: undefined,
      translation_skipped: true,
      skipped_langs: code ? [code] : undefined,
    }),
  );
  if (next.length > 0 && commitSegmentEdit(next) && label) setDubTarget(label, code);
}

/** Shows the source's words again in place of those in this language; the translations stay. */
export function restoreDubSegments(code?: string): void {
  commitEach((line) => {
    const text = sourceText(line);
    const marked = getDubTranslationError(line, code) || line.translate_degraded || line.translation_skipped;
    if (text === line.text && !marked) return line;
    return patchSegment(line, {
      text,
      translate_error: undefined,
      translate_errors: code ? errorsWithout(line, code) : undefined,
      translate_degraded: undefined,
      translation_skipped: undefined,
      skipped_langs: unlessEmpty((line.skipped_langs ?? []).filter((other) => code && other !== code)),
    });
  });
}

export function insertDubSegment(id: string): void {
  const index = indexOf(id);
  if (index >= 0) replaceLines(index + 1, 0, [lineAfter(currentLines(), index)]);
}

/** `caret` is a place in the line's text. */
export function splitDubSegment(id: string, caret: number): void {
  const index = indexOf(id);
  const line = currentLines()[index];
  const halves = line && splitLine(line, caret);
  if (halves) replaceLines(index, 1, halves);
}

export function mergeDubSegment(id: string, direction: 'next' | 'prev' = 'next'): void {
  const given = indexOf(id);
  const index = direction === 'prev' ? given - 1 : given;
  const [first, second] = given < 0 || index < 0 ? [] : currentLines().slice(index, index + 2);
  if (first && second) replaceLines(index, 2, [mergeLines(first, second)]);
}

export function moveResizeDubSegment(id: string, timing: Timing): void {
  const index = indexOf(id);
  const line = currentLines()[index];
  const { start, end } = timing;
  const valid = Number.isFinite(start) && Number.isFinite(end) && start >= 0 && end > start;
  if (!line || !valid || (start === line.start && end === line.end)) return;
  const moved = withFields(commitMoveResize(line, timing), {
    ...NO_TIME_PLAN,
    agent_generated_lang: undefined,
    agent_generated_langs: undefined,
    findings_by_lang: undefined,
  });
  replaceLines(index, 1, [invalidateQc(moved)]);
}

/** What a check of the finished speech has found. It is no edit, and can't be undone. */
export function applyDubQc(results: readonly DubQcResult[]): void {
  const byId = new Map(results.map((result) => [String(result.seg_id), result]));
  const lines = currentLines();
  const ids = new Set(lines.map((line) => String(line.id)));
  const resultOf = (line: DubSegment, index: number) =>
    byId.get(String(line.id)) ?? (ids.has(String(index)) ? undefined : byId.get(String(index)));
  patchSession({
    segments: lines.map((line, index) => {
      const result = resultOf(line, index);
      if (!result) return line;
      return withFields(line, {
        qc_drift: result.drift,
        qc_flagged: result.flagged,
        qc_recognized: result.recognized_text,
        qc_measured_start: result.measured_start ?? undefined,
        qc_measured_end: result.measured_end ?? undefined,
      });
    }),
  });
}
