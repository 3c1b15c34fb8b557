import type { DubSegment } from '#shared/wire/dub-line.ts';
import { unlessEmpty, withFields } from './line-fields.ts';

/** Of a check of the finished speech. */
export const NO_QC = {
  qc_drift: undefined,
  qc_flagged: undefined,
  qc_recognized: undefined,
  qc_measured_start: undefined,
  qc_measured_end: undefined,
} satisfies Partial<DubSegment>;
export const NO_SPEECH = { sync_ratio: undefined, fit_status: undefined } satisfies Partial<DubSegment>;
/** Whether the words fit into the line's time. */
export const NO_TIME_PLAN = {
  plan: undefined,
  rate_ratio: undefined,
  rate_error: undefined,
} satisfies Partial<DubSegment>;
/** Of the translator. */
export const NO_PLAN = {
  ...NO_TIME_PLAN,
  translate_degraded: undefined,
  translate_literal: undefined,
  translate_critique: undefined,
} satisfies Partial<DubSegment>;
const NONE_SHOWN = { ...NO_QC, ...NO_SPEECH, ...NO_PLAN };
export const NO_FINDINGS = { ...NONE_SHOWN, findings_by_lang: undefined } satisfies Partial<DubSegment>;

/** Puts by what is known of the words in the language that showed, and takes out what is known of the next one's. */
export function findingsIn(line: DubSegment, code: string, before: string | undefined): Partial<DubSegment> {
  if (code === before) return {};
  const { [code]: found, ...others } = line.findings_by_lang ?? {};
  const known = Object.fromEntries(Object.entries(line).filter(([field]) => Object.hasOwn(NONE_SHOWN, field)));
  if (before && unlessEmpty(known)) others[before] = known;
  return { ...NONE_SHOWN, ...found, findings_by_lang: unlessEmpty(others) };
}

/** Of the languages that don't show: what is known of their words, but not of their speech. */
export function otherPlans({ findings_by_lang: others = {} }: DubSegment): DubSegment['findings_by_lang'] {
  const plans = Object.entries(others).map(
    ([code, found]) => [code, withFields(found, { ...NO_QC, ...NO_SPEECH })] as const,
  );
  return unlessEmpty(Object.fromEntries(plans.filter(([, found]) => unlessEmpty(found))));
}
