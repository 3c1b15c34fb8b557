import { withoutMarks } from '#shared/utils/held-together.ts';
import type { TranslationAnswerRow } from '#shared/wire/dubbing.ts';
import { type DubLine, textIn, withWords, wordsIn } from './line.ts';
import { INVALID_TRANSLATION, isProviderErrorText } from './provider-errors.ts';

interface Result extends TranslationAnswerRow {
  text: string;
}

/**
 * What came of each requested line, by its id. A line with words that got none back has failed, whatever else the
 * answer says: otherwise its old words, in another language, would be spoken as the translation.
 */
export function translationResults(requested: readonly DubLine[], answer: readonly TranslationAnswerRow[]) {
  const rows = new Map(answer.map((row) => [String(row.id), row]));
  const results = new Map<string, Result>();
  for (const line of requested) {
    const row = rows.get(line.id);
    const text = row?.text ?? '';
    const lacking = line.source.trim() && (!text.trim() || isProviderErrorText(text));
    // It is saved with the line.
    const error = withoutMarks(row?.error ?? '') || (lacking ? INVALID_TRANSLATION : null);
    if (row || error) results.set(line.id, { ...row, id: line.id, text, error });
  }
  return results;
}

function translated(line: DubLine, result: Result, language: string, byAgent: boolean): DubLine {
  const { text, error } = result;
  const before = wordsIn(line, language);
  return withWords(line, language, {
    ...(error || text === textIn(line, language) ? before : {}),
    text: error ? before.text : text,
    error: error ?? undefined,
    isSkipped: undefined,
    isByAgent: (byAgent && !error) || undefined,
    translate_degraded: result.degraded ?? undefined,
    translate_literal: result.literal ?? undefined,
    translate_critique: result.critique ?? undefined,
    rate_ratio: result.rate_ratio ?? undefined,
    rate_error: result.rate_error ?? undefined,
    plan: result.plan ?? undefined,
  });
}

/** The lines with what a translation into `language` has given. Lines that it wasn't asked for stay the same. */
export const withTranslations = (
  lines: readonly DubLine[],
  results: ReadonlyMap<string, Result>,
  language: string,
  byAgent: boolean,
): DubLine[] =>
  lines.map((line) => {
    const result = results.get(line.id);
    return result ? translated(line, result, language, byAgent) : line;
  });
