import type { DubSegment } from '#shared/wire/dubbing.ts';
import type { DubSession } from './dub-session.ts';
import { dubSourceLanguage, isSameLanguage } from './languages.ts';
import { sourceText } from './line-language.ts';
import { getDubTranslationError } from './translation-errors.ts';

const isText = (value: unknown) => typeof value === 'string' && value.trim() !== '';

/** Somebody has accepted that the line says there what its source says. */
const isLeftOut = (line: DubSegment, code: string) =>
  line.skipped_langs?.includes(code) === true && !getDubTranslationError(line, code);

/** The lines that say something, and nothing yet in this language. */
export const untranslatedLines = (lines: readonly DubSegment[], code: string): DubSegment[] =>
  lines.filter((line) => isText(sourceText(line)) && !isText(line.translations?.[code]) && !isLeftOut(line, code));

export const hasCompleteTranslation = (lines: readonly DubSegment[], code?: string | null): boolean =>
  Boolean(code) && lines.some((line) => isText(sourceText(line))) && untranslatedLines(lines, code!).length === 0;

/** Whether the first dub in this language would be heard in the language of the source, since nothing is translated. */
export function wouldSpeakSource(session: DubSession, code: string): boolean {
  const { segments, tracks, sourceLanguage, sourceLang } = session;
  const source = dubSourceLanguage(sourceLanguage, sourceLang);
  const sameLanguage = !source || isSameLanguage(source, code);
  return !sameLanguage && !tracks.includes(code) && !segments.some((line) => isText(line.translations?.[code]));
}
