import type { DubQcResult } from '#shared/wire/dubbing.ts';
import { translationTargetLabel } from '../languages/language-codes.ts';
import { autoProfileId } from '#shared/utils/auto-profile-id.ts';
import { assignSpeakerProfile, castVoices } from './cast.ts';
import { dubSession, patch as patchSession } from './dub-session.ts';
import { commitSegmentEdit } from './edit-history.ts';
import { dubSourceLanguage, isSameLanguage } from './languages.ts';
import { NO_SPEECH } from './findings.ts';
import { type LinePatch, patchLine, settleLine, withSource } from './line-changes.ts';
import { type DubLine, isRestorable, isTranslated, textIn, withEachWords, withWords, wordsIn } from './line.ts';
import { dismissDubError } from './session-settings.ts';
import { lineAfter, mergeLines, splitLine } from './split-merge.ts';
import { commitMoveResize, type Timing } from './timeline.ts';

const currentLines = () => dubSession.getState().segments;

/** One step for all lines that the change gives anew; none when there are none. */
function commitEach(change: (line: DubLine) => DubLine): number {
  const lines = currentLines();
  const next = lines.map(change);
  const count = next.filter((line, index) => line !== lines[index]).length;
  return count > 0 && commitSegmentEdit(next) ? count : 0;
}

/** Puts others in the place of one line or more. */
function replaceLines(index: number, count: number, lines: DubLine[], historyGroup?: string): boolean {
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

const differs = (line: DubLine, patch: LinePatch) =>
  Object.entries(patch).some(([field, value]) => line[field as keyof DubLine] !== value);

export function editDubSegment(id: string, patch: LinePatch): void {
  const index = indexOf(id);
  const line = currentLines()[index];
  if (line && differs(line, patch)) replaceLines(index, 1, [patchLine(line, patch)]);
}

export function editDubSegments(ids: ReadonlySet<string>, patch: LinePatch): void {
  if (!currentLines().some((line) => ids.has(line.id) && differs(line, patch))) return;
  commitEach((line) => (ids.has(line.id) ? patchLine(line, patch) : line));
}

/** Casts a speaker with a voice, "" being the session's own. */
export function assignDubSpeakerProfile(speaker: string, voice: string): void {
  const lines = currentLines();
  const recast = assignSpeakerProfile(lines, speaker, voice);
  const next = recast.map((line, index) => (line === lines[index] ? line : withEachWords(line, NO_SPEECH)));
  if (next.some((line, index) => line !== lines[index])) commitSegmentEdit(next);
}

const ownVoice = (speaker: string | undefined) => (speaker ? autoProfileId(speaker) : undefined);

/** Has lines spoken by the voice that their speaker has in the source, whatever they were cast with. */
export const speakInOwnVoice = (ids: ReadonlySet<string>): void =>
  void commitEach((line) => {
    const profile_id = ownVoice(line.speaker_id);
    return ids.has(line.id) && differs(line, { profile_id }) ? patchLine(line, { profile_id }) : line;
  });

/**
 * Gives lines to another speaker, whose cast voice they take, or that from the source if the speaker is new. A voice that was
 * picked for a line itself stays.
 */
export function setDubSegmentsSpeaker(ids: ReadonlySet<string>, speaker: string): void {
  const name = speaker.trim();
  if (!name) return;
  const voices = castVoices(currentLines());
  const voice = (voices.get(name) ?? ownVoice(name)) || undefined;
  commitEach((line) => {
    if (!ids.has(line.id) || line.speaker_id === name) return line;
    const before = line.speaker_id || 'Speaker 1';
    const own = line.profile_id ?? '';
    const follows = !own || own === autoProfileId(before) || own === voices.get(before);
    return patchLine(line, { speaker_id: name, ...(follows && { profile_id: voice }) });
  });
}

/** Whether writing under this language translates. Before the first translation it corrects the film's words. */
function isTranslatedInto(code: string | undefined): boolean {
  const { segments, sourceLanguage, sourceLang } = dubSession.getState();
  return !isSameLanguage(code, dubSourceLanguage(sourceLanguage, sourceLang)) && segments.some(isTranslated);
}

/** The line saying something else in a language, or in its source where nothing else shows. */
function saying(line: DubLine, text: string, code: string | undefined, translating: boolean): DubLine {
  const { text: translation, error } = wordsIn(line, code);
  return code && (translating || translation !== undefined || error !== undefined)
    ? withWords(line, code, { text, text_edited: true })
    : withSource(line, text);
}

/** How many lines have changed. */
export function replaceDubSegmentTexts(
  updates: readonly { id: string; text: string }[],
  code: string | undefined,
): number {
  const texts = new Map(updates.map(({ id, text }) => [id, text]));
  const translating = isTranslatedInto(code);
  return commitEach((line) => {
    const text = texts.get(line.id);
    return text === undefined || text === textIn(line, code) ? line : saying(line, text, code, translating);
  });
}

/** The letters that are typed into a line one after the other are one step. */
export function typeDubSegment(id: string, text: string, code: string | undefined): void {
  const index = indexOf(id);
  const line = currentLines()[index];
  if (!line || text === textIn(line, code)) return;
  const isDone = replaceLines(index, 1, [saying(line, text, code, isTranslatedInto(code))], `text:${id}`);
  const { error, failure, sourceLanguage, sourceLang } = dubSession.getState();
  const isForeign = !isSameLanguage(code, dubSourceLanguage(sourceLanguage, sourceLang));
  // Who writes the translation need not know any more why none was made. What a task has failed over still counts.
  if (isDone && error && !failure && isForeign && wordsIn(line, code).text === undefined) dismissDubError();
}

export interface TranslationRow {
  id: string;
  matched: boolean;
  after?: string;
}

/** Pasted translations. The source's words stay, so that later ones still begin with them. */
export function applyDubTranslationRows(code: string, rows: readonly TranslationRow[]): boolean {
  const usable = rows.filter(({ matched, after }) => matched && after?.trim());
  const texts = new Map(usable.map(({ id, after }) => [id, after!.trim()]));
  const changedLines = commitEach((line) => {
    const text = texts.get(line.id);
    const { text: before, error } = wordsIn(line, code);
    return text === undefined || (text === before && !error)
      ? line
      : withWords(line, code, { text, text_edited: true });
  });
  // As when a translation begins anew: why the last one failed no longer matters.
  if (changedLines > 0) dismissDubError();
  return changedLines > 0;
}

/** Accepts the lines that could not be translated as they are. */
export const skipFailedDubTranslations = (code: string): void =>
  void commitEach((line) => {
    const words = wordsIn(line, code);
    return words.error ? withWords(line, code, { ...words, error: undefined, isSkipped: true }) : line;
  });

/** Speaks the source's own words, in its own language. */
export function keepDubSourceText(chosenSource?: string): void {
  const { segments, sourceLang } = dubSession.getState();
  const code = dubSourceLanguage(chosenSource, sourceLang)?.toLowerCase();
  const label = translationTargetLabel(code);
  const words = code ? { [code]: { isSkipped: true } } : {};
  const kept = segments.map((line) => ({ ...line, words }));
  if (kept.length > 0) commitSegmentEdit(kept, undefined, label);
}

/** Shows the source's words again in place of those in this language. */
export const restoreDubSegments = (code: string | undefined): void =>
  void commitEach((line) => (isRestorable(line, code) ? withWords(line, code, {}) : line));

export function insertDubSegment(id: string): void {
  const index = indexOf(id);
  if (index >= 0) replaceLines(index + 1, 0, [lineAfter(currentLines(), index)]);
}

/** `caret` is a place in what the line says in this language. */
export function splitDubSegment(id: string, code: string | undefined, caret: number): void {
  const index = indexOf(id);
  const line = currentLines()[index];
  const halves = line && splitLine(line, code, caret);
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
  replaceLines(index, 1, [settleLine(commitMoveResize(line, timing), ['start', 'end'])]);
}

/** What a check of the finished speech has found. It is no edit, and can't be undone. */
export function applyDubQc(results: readonly DubQcResult[], code: string): void {
  const byId = new Map(results.map((result) => [String(result.seg_id), result]));
  const lines = currentLines();
  const ids = new Set(lines.map(({ id }) => id));
  const resultOf = (line: DubLine, index: number) =>
    byId.get(line.id) ?? (ids.has(String(index)) ? undefined : byId.get(String(index)));
  patchSession({
    segments: lines.map((line, index) => {
      const result = resultOf(line, index);
      if (!result) return line;
      return withWords(line, code, {
        ...wordsIn(line, code),
        qc_drift: result.drift,
        qc_flagged: result.flagged,
        qc_recognized: result.recognized_text,
        qc_measured_start: result.measured_start ?? undefined,
        qc_measured_end: result.measured_end ?? undefined,
      });
    }),
  });
}
