import type { DubSegment } from '#shared/wire/dubbing.ts';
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
