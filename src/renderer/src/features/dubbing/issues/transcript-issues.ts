import { isUntranslated } from '#page/lib/dubbing/progress.ts';
import { getDubTranslationError } from '#page/lib/dubbing/translation-errors.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';

/** Somebody should look at the line before it is heard. Once a translation is begun, so is a line that it lacks. */
export const hasTranscriptIssue = (line: DubSegment, language: string | undefined, begun: boolean): boolean =>
  (begun && language !== undefined && isUntranslated(line, language)) ||
  Boolean(getDubTranslationError(line, language) || line.translate_degraded || line.qc_flagged) ||
  line.plan?.status === 'tight' ||
  line.plan?.status === 'impossible' ||
  line.fit_status?.status === 'overflows';
