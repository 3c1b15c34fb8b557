import { expectedTime } from '#page/lib/dubbing/findings.ts';
import { type DubLine, textIn, wordsIn } from '#page/lib/dubbing/line.ts';
import { isUntranslated } from '#page/lib/dubbing/progress.ts';

/** Somebody should look at the line before it is heard. Once a translation is begun, so is a line that it lacks. */
export function hasTranscriptIssue(line: DubLine, language: string | undefined, begun: boolean): boolean {
  const words = wordsIn(line, language);
  const { error, translate_degraded: degraded, qc_flagged: flagged, fit_status: fit } = words;
  const plan = expectedTime(words);
  return (
    (begun && language !== undefined && isUntranslated(line, language)) ||
    !textIn(line, language).trim() ||
    Boolean(error || degraded || flagged) ||
    plan?.status === 'tight' ||
    plan?.status === 'impossible' ||
    fit?.status === 'overflows' ||
    fit?.status === 'hurried'
  );
}
