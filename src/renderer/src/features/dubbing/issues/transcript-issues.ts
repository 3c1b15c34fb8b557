import { getDubTranslationError } from '#page/lib/dubbing/translation-errors.ts';
import type { DubSegment } from '#shared/wire/dubbing.ts';

/** Somebody should look at the line before it is heard. */
export const hasTranscriptIssue = (line: DubSegment, language: string | undefined): boolean =>
  Boolean(getDubTranslationError(line, language) || line.translate_degraded || line.qc_flagged) ||
  line.plan?.status === 'tight' ||
  line.plan?.status === 'impossible' ||
  line.fit_status?.status === 'overflows';
