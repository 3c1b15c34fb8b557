import { useDeferredValue, useMemo } from 'react';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { getDubTranslationError } from '#page/lib/dubbing/translation-errors.ts';
import type { DubSegment } from '#shared/wire/dubbing.ts';

export interface LineFacts {
  /** How many lines there are. */
  count: number;
  /** Into the language that shows. */
  translated: number;
  failed: number;
  /** A line has nothing to say. */
  blank: boolean;
  /** Another text than the source's shows somewhere, or the trace of a translation. */
  changed: boolean;
}

const isChanged = (line: DubSegment) =>
  Boolean(line.text_original && line.text_original !== line.text) ||
  Boolean(line.translate_error || line.translate_errors || line.translate_degraded || line.translation_skipped);

function factsOf(lines: readonly DubSegment[], code: string | undefined): LineFacts {
  const facts = { count: lines.length, translated: 0, failed: 0, blank: false, changed: false };
  for (const line of lines) {
    if (code && line.translations?.[code]?.trim()) facts.translated++;
    if (code && getDubTranslationError(line, code)) facts.failed++;
    facts.blank ||= !line.text.trim();
    facts.changed ||= isChanged(line);
  }
  return facts;
}

/** What is true of all lines together. Counts may follow the keys a moment later; the letters may not. */
export function useLineFacts(code: string | undefined): LineFacts {
  const lines = useDeferredValue(useDub(({ segments }) => segments));
  return useMemo(() => factsOf(lines, code), [lines, code]);
}
