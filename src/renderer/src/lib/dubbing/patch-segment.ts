import type { DubSegment } from '#shared/wire/dub-line.ts';
import { ATTRIBUTION_FIELDS } from './attribution.ts';
import { NO_PLAN, NO_QC, NO_SPEECH, otherPlans } from './findings.ts';
import { unlessEmpty, withFields } from './line-fields.ts';

/** undefined takes a field away. */
export type SegmentPatch = Partial<DubSegment>;

/** What a line's speech was checked with. */
export const QC_INVALIDATING_FIELDS = [
  'text',
  'profile_id',
  'instruct',
  'speed',
  'gain',
  'target_lang',
  'direction',
  'start',
  'end',
] as const;
export const MERGE_PART_FIELDS = ['text', ...ATTRIBUTION_FIELDS] as const;
export const TRANSLATION_PLAN_INVALIDATING_FIELDS = ['text', 'start', 'end', 'speed', 'target_lang'] as const;

/** These count for every language. */
const TIMING_FIELDS = TRANSLATION_PLAN_INVALIDATING_FIELDS.filter((field) => field !== 'text');
const DELIVERY_FIELDS = QC_INVALIDATING_FIELDS.filter((field) => field !== 'text');

export const invalidateQc = (line: DubSegment): DubSegment => withFields(line, NO_QC);
/** The same, and what is known of the line's speech, in every language. */
export const invalidateSpeech = (line: DubSegment): DubSegment =>
  withFields(line, { ...NO_QC, ...NO_SPEECH, findings_by_lang: otherPlans(line) });

/** The errors of those languages that the line has new words for are over. */
function settledErrors(line: DubSegment, next: DubSegment): SegmentPatch {
  if (!next.translate_errors) return {};
  const open = Object.entries(next.translate_errors).filter(
    ([code]) => next.translations?.[code] === line.translations?.[code],
  );
  if (open.length === 0) return { translate_errors: undefined, translate_error: undefined };
  return { translate_errors: Object.fromEntries(open) };
}

const agentLanguagesWithout = (line: DubSegment, code: string | undefined) =>
  code && line.agent_generated_langs
    ? { agent_generated_langs: unlessEmpty(line.agent_generated_langs.filter((other) => other !== code)) }
    : {};

/** The line after an edit, without all that held only for what it was. */
export function patchSegment(line: DubSegment, patch: SegmentPatch): DubSegment {
  const touches = (fields: readonly string[]) => fields.some((field) => Object.hasOwn(patch, field));
  const changesSpeech = touches(QC_INVALIDATING_FIELDS);
  const next = withFields(line, {
    ...(touches(['text']) && { cue_source_id: undefined }),
    ...(changesSpeech && NO_QC),
    ...patch,
    id: line.id,
  });
  return withFields(next, {
    ...(patch.translations && settledErrors(line, next)),
    ...(line.merge_parts && touches(MERGE_PART_FIELDS) && { merge_parts: undefined }),
    ...(line.merge_parts && touches(ATTRIBUTION_FIELDS) && { merge_parts_original: undefined }),
    ...(touches(TRANSLATION_PLAN_INVALIDATING_FIELDS) && {
      ...NO_PLAN,
      translate_error: undefined,
      agent_generated_lang: undefined,
      ...agentLanguagesWithout(next, line.agent_generated_lang),
    }),
    ...(changesSpeech && NO_SPEECH),
    ...(touches(DELIVERY_FIELDS) && { findings_by_lang: otherPlans(line) }),
    ...(touches(['text_original', ...TIMING_FIELDS]) && { findings_by_lang: undefined }),
  });
}
