import * as v from 'valibot';
import { readSound } from '#shared/utils/stored.ts';
import { translationTargetCode } from '../languages/language-codes.ts';
import { type DubLine, withWords } from './line.ts';
import { INVALID_TRANSLATION, isProviderErrorText } from './provider-errors.ts';
import { readLine } from './sent-lines.ts';
import { type DubRecovery, type DubSession, initial, type KeptSession, keptSession } from './session-fields.ts';

/** Older translations may be the error pages of a translator: the line then has failed, and says what its source says. */
const withoutErrorPages = (line: DubLine): DubLine =>
  Object.entries(line.words).reduce(
    (sound, [code, { text }]) =>
      isProviderErrorText(text) ? withWords(sound, code, { error: INVALID_TRANSLATION }) : sound,
    line,
  );

/** A step that was cut off can go on only where the backend's ids for it are known. */
function recoveryOf({ recovery, phase, jobId, taskId }: KeptSession): DubRecovery | null {
  const step = recovery ?? phase;
  if (!jobId) return null;
  if (step === 'transcribing') return step;
  return taskId && (step === 'preparing' || step === 'generating') ? step : null;
}

const begun = v.object({ segments: v.array(v.unknown()) });

/**
 * The session that a draft or a saved project describes, as far as it is sound. No step runs in it: one that was at
 * work is offered again where the backend may still know of it.
 */
export function restoreDubDraft(stored: unknown): DubSession {
  if (!v.is(begun, stored)) return initial;
  const { batchProgress, ...kept } = readSound(keptSession, stored);
  const code = translationTargetCode(kept.target);
  // Earlier versions showed each language as a run through several came to it, under the name of the first.
  const isTextSure = !batchProgress;
  const segments = kept.segments.map((line) => withoutErrorPages(readLine(line, code, isTextSure)));
  const recovery = recoveryOf(kept);
  return {
    ...initial,
    ...kept,
    segments,
    phase: kept.phase === 'done' ? 'done' : segments.length > 0 ? 'editing' : 'idle',
    recovery,
    languagesLeft: recovery === 'generating' ? kept.languagesLeft : undefined,
    duration: kept.duration || segments.reduce((latest, { end }) => Math.max(latest, end), 0),
    dialectUsed: kept.dialectIgnored ? kept.dialectUsed : undefined,
    isSaved: kept.project ? kept.isSaved : false,
  };
}
