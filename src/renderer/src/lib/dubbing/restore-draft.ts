import * as v from 'valibot';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { readSound } from '#shared/utils/stored.ts';
import { translationTargetCode } from '../languages/language-codes.ts';
import { isLanguageCode } from './languages.ts';
import { unlessEmpty, withFields } from './line-fields.ts';
import { linesIn } from './line-language.ts';
import { INVALID_TRANSLATION, isProviderErrorText } from './provider-errors.ts';
import { type DubRecovery, type DubSession, initial, type KeptSession, keptSession } from './session-fields.ts';

/** Older translations may be the error pages of a translator: the line then has failed, and says what its source says. */
function withoutErrorPages(line: DubSegment, target: string | undefined): DubSegment {
  const original = line.text_original ?? line.text;
  const translations = Object.entries(line.translations ?? {});
  const pages = translations.filter(([, text]) => isProviderErrorText(text)).map(([code]) => code);
  const isPage = isProviderErrorText(line.text);
  if (pages.length === 0 && !isPage) return withFields(line, { text_original: original });
  const rejected = isPage && target ? [...pages, target] : pages;
  const older = !line.translate_errors && line.translate_error && target ? { [target]: line.translate_error } : {};
  return withFields(line, {
    text: isPage ? original : line.text,
    text_original: original,
    translations: unlessEmpty(Object.fromEntries(translations.filter(([code]) => !pages.includes(code)))),
    translate_error: INVALID_TRANSLATION,
    translate_errors:
      unlessEmpty({
        ...older,
        ...line.translate_errors,
        ...Object.fromEntries(rejected.map((code) => [code, INVALID_TRANSLATION])),
      }) ?? line.translate_errors,
  });
}

/** An agent can only have written what is there. */
function withAgentLanguages(line: DubSegment): DubSegment {
  const { agent_generated_lang: shown, agent_generated_langs: listed = [], translations = {} } = line;
  const named = shown === undefined ? listed : [...listed, shown];
  const languages = named.filter((code) => isLanguageCode(code) && Object.hasOwn(translations, code));
  return withFields(line, {
    agent_generated_langs: unlessEmpty([...new Set(languages)]),
    agent_generated_lang: shown && languages.includes(shown) ? shown : undefined,
  });
}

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
  const lines = kept.segments.map((line) => withAgentLanguages(withoutErrorPages(line, code)));
  // A run through several languages shows each as it comes to it.
  const segments = batchProgress && code ? linesIn(lines, code, code) : lines;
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
