import type { DubLine, Words } from './line.ts';

/** Of each language, but for what stands in fields of its own when a line is sent. */
type Finding = Exclude<keyof Words, 'text' | 'merge_parts' | 'error' | 'isSkipped' | 'isByAgent'>;

/** All that is found out about a line's words, to be taken away where it no longer holds. */
export const NO_SPEECH = {
  sync_ratio: undefined,
  fit_status: undefined,
  qc_drift: undefined,
  qc_flagged: undefined,
  qc_recognized: undefined,
  qc_measured_start: undefined,
  qc_measured_end: undefined,
} satisfies Words;
/** Whether the words are likely to fit into the line's time. */
export const NO_TIME_PLAN = { plan: undefined, rate_ratio: undefined, rate_error: undefined } satisfies Words;
export const NO_FINDINGS = {
  ...NO_SPEECH,
  ...NO_TIME_PLAN,
  translate_degraded: undefined,
  translate_literal: undefined,
  translate_critique: undefined,
  text_edited: undefined,
  // By these names they are told from the facts of the line: one that is missing would change its language at a restart.
} satisfies { [Name in Finding]: Name extends keyof DubLine ? 'the line itself has a field of this name' : undefined };

/** What is expected of the words' time, until their speech has been measured. */
export const expectedTime = ({ plan, fit_status: fit }: Words): Words['plan'] => (fit?.status ? undefined : plan);
