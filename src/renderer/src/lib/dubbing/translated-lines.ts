import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { TranslationAnswerRow } from '#shared/wire/dubbing.ts';
import { NO_QC, NO_SPEECH } from './findings.ts';
import { unlessEmpty, withFields } from './line-fields.ts';
import { sourceText, withWords } from './line-language.ts';
import { INVALID_TRANSLATION, isProviderErrorText } from './provider-errors.ts';

interface Result extends TranslationAnswerRow {
  text: string;
}

/**
 * What came of each requested line, by its id. A line with words that got none back has failed, whatever else the
 * answer says: otherwise its old words, in another language, would be spoken as the translation.
 */
export function translationResults(requested: readonly DubSegment[], answer: readonly TranslationAnswerRow[]) {
  const rows = new Map(answer.map((row) => [String(row.id), row]));
  const results = new Map<string, Result>();
  for (const line of requested) {
    const row = rows.get(line.id);
    const text = row?.text ?? '';
    const lacking = sourceText(line).trim() && (!text.trim() || isProviderErrorText(text));
    const error = row?.error || (lacking ? INVALID_TRANSLATION : null);
    if (row || error) results.set(line.id, { ...row, id: line.id, text, error });
  }
  return results;
}

function translated(line: DubSegment, result: Result, language: string, byAgent: boolean): DubSegment {
  const { text, error } = result;
  const { [language]: _settled, ...errors } = line.translate_errors ?? {};
  const others = (line.agent_generated_langs ?? []).filter((code) => code !== language);
  const ofAgent = byAgent && !error;
  const facts: Partial<DubSegment> = {
    translate_error: error ?? undefined,
    translate_errors: unlessEmpty(error ? { ...errors, [language]: error } : errors),
    translate_degraded: result.degraded ?? undefined,
    translate_literal: result.literal ?? undefined,
    translate_critique: result.critique ?? undefined,
    rate_ratio: result.rate_ratio ?? undefined,
    rate_error: result.rate_error ?? undefined,
    plan: result.plan ?? undefined,
    translation_skipped: undefined,
    skipped_langs: unlessEmpty((line.skipped_langs ?? []).filter((code) => code !== language)),
    agent_generated_lang: ofAgent ? language : undefined,
    agent_generated_langs: unlessEmpty(ofAgent ? [...others, language] : others),
  };
  if (error) return withFields(line, facts);
  const translations = { ...line.translations, [language]: text };
  const spokenBefore = text === line.text ? {} : { ...NO_QC, ...NO_SPEECH };
  return withFields(withWords(line, text), { ...spokenBefore, ...facts, translations, cue_source_id: undefined });
}

/** The lines with what a translation into `language` has given. Lines that it wasn't asked for stay the same. */
export const withTranslations = (
  lines: readonly DubSegment[],
  results: ReadonlyMap<string, Result>,
  language: string,
  byAgent: boolean,
): DubSegment[] =>
  lines.map((line) => {
    const result = results.get(line.id);
    return result ? translated(line, result, language, byAgent) : line;
  });
