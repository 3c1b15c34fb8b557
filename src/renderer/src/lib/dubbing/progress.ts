import type { DubSegment } from '#shared/wire/dubbing.ts';
import { sourceText } from './line-language.ts';

const isText = (value: unknown) => typeof value === 'string' && value.trim() !== '';

/** How many of the lines that say something are translated. */
export function languageProgress(lines: readonly DubSegment[] = [], code?: string | null) {
  const spoken = lines.filter((line) => isText(sourceText(line)));
  const ready = code ? spoken.filter((line) => isText(line.translations?.[code])) : [];
  return { ready: ready.length, total: spoken.length };
}

export function hasCompleteTranslation(lines: readonly DubSegment[], code?: string | null): boolean {
  const { ready, total } = languageProgress(lines, code);
  return total > 0 && ready === total;
}
