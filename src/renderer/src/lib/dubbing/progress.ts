import type { DubSession } from './session-fields.ts';
import { dubSourceLanguage, isSameLanguage } from './languages.ts';
import { type DubLine, wordsIn } from './line.ts';

const isText = (value: unknown) => typeof value === 'string' && value.trim() !== '';

/** The mark of a line that was joined of a translated one and another. */
export const HALF_TRANSLATED = 'only a part of it is translated';

/** The line says something, and not all of it yet in this language. */
export function isUntranslated(line: DubLine, code: string): boolean {
  const { text, error, isSkipped } = wordsIn(line, code);
  const isMissing = !isText(text) && (!isSkipped || error !== undefined);
  return isText(line.source) && (isMissing || error === HALF_TRANSLATED);
}

export const untranslatedLines = (lines: readonly DubLine[], code: string): DubLine[] =>
  lines.filter((line) => isUntranslated(line, code));

export const hasCompleteTranslation = (lines: readonly DubLine[], code?: string | null): boolean =>
  Boolean(code) && lines.some((line) => isText(line.source)) && untranslatedLines(lines, code!).length === 0;

type Source = Pick<DubSession, 'segments' | 'sourceLanguage' | 'sourceLang'>;

/** Some lines are translated: whichever isn't would be heard in the language of the source, among the others. */
export function isTranslationBegun({ segments, sourceLanguage, sourceLang }: Source, code: string): boolean {
  const source = dubSourceLanguage(sourceLanguage, sourceLang);
  return !isSameLanguage(source, code) && segments.some((line) => isText(wordsIn(line, code).text));
}

/** How many lines the first dub in this language would speak in the language of the source. */
export function linesLeftInSource(session: DubSession, code: string): number {
  const source = dubSourceLanguage(session.sourceLanguage, session.sourceLang);
  const translates = isTranslationBegun(session, code) || (source && !isSameLanguage(source, code));
  return translates && !session.tracks.includes(code) ? untranslatedLines(session.segments, code).length : 0;
}
