import type { DubSegment } from '#shared/wire/dub-line.ts';
import type { DubSession } from './session-fields.ts';
import { dubSourceLanguage, isSameLanguage } from './languages.ts';
import { sourceText } from './line-language.ts';
import { getDubTranslationError } from './translation-errors.ts';

const isText = (value: unknown) => typeof value === 'string' && value.trim() !== '';

/** Somebody has accepted that the line says there what its source says. */
const isLeftOut = (line: DubSegment, code: string) =>
  line.skipped_langs?.includes(code) === true && !getDubTranslationError(line, code);

/** The line says something, and nothing yet in this language. */
export const isUntranslated = (line: DubSegment, code: string): boolean =>
  isText(sourceText(line)) && !isText(line.translations?.[code]) && !isLeftOut(line, code);

export const untranslatedLines = (lines: readonly DubSegment[], code: string): DubSegment[] =>
  lines.filter((line) => isUntranslated(line, code));

export const hasCompleteTranslation = (lines: readonly DubSegment[], code?: string | null): boolean =>
  Boolean(code) && lines.some((line) => isText(sourceText(line))) && untranslatedLines(lines, code!).length === 0;

type Source = Pick<DubSession, 'segments' | 'sourceLanguage' | 'sourceLang'>;

/** Some lines are translated: whichever isn't would be heard in the language of the source, among the others. */
export function isTranslationBegun({ segments, sourceLanguage, sourceLang }: Source, code: string): boolean {
  const source = dubSourceLanguage(sourceLanguage, sourceLang);
  return !isSameLanguage(source, code) && segments.some((line) => isText(line.translations?.[code]));
}

/** How many lines the first dub in this language would speak in the language of the source. */
export function linesLeftInSource(session: DubSession, code: string): number {
  const source = dubSourceLanguage(session.sourceLanguage, session.sourceLang);
  const translates = isTranslationBegun(session, code) || (source && !isSameLanguage(source, code));
  return translates && !session.tracks.includes(code) ? untranslatedLines(session.segments, code).length : 0;
}
