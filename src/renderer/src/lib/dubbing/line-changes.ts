import { SPEECH_INPUTS } from '#shared/wire/dub-line.ts';
import { ATTRIBUTION_FIELDS, speakersOnly } from './attribution.ts';
import { NO_SPEECH, NO_TIME_PLAN } from './findings.ts';
import { withFields } from './line-fields.ts';
import { type DubLine, withEachWords } from './line.ts';

/** undefined takes a field away. */
export type LinePatch = Partial<Omit<DubLine, 'id' | 'source' | 'words' | 'merge_parts' | 'cue_source_id'>>;

const TIME_FIELDS = ['start', 'end', 'speed', 'target_lang'] as const;
/** What is found out about a line's speech follows from these. An effect changes neither its words nor their time. */
const SPEECH_FIELDS = [...SPEECH_INPUTS.filter((field) => field !== 'effect_preset'), 'start', 'end', 'gain'];

/** The line after these fields have changed, without all that held only for what they were. */
export function settleLine(line: DubLine, fields: readonly string[]): DubLine {
  const touches = (some: readonly string[]) => some.some((field) => fields.includes(field));
  const noParts = touches(ATTRIBUTION_FIELDS) && { merge_parts: undefined };
  return withEachWords(withFields(line, { ...noParts }), {
    ...noParts,
    ...(touches(SPEECH_FIELDS) && NO_SPEECH),
    ...(touches(TIME_FIELDS) && { ...NO_TIME_PLAN, isByAgent: undefined }),
  });
}

export const patchLine = (line: DubLine, patch: LinePatch): DubLine =>
  settleLine(withFields<DubLine>(line, patch), Object.keys(patch));

/** Corrects what the film says. Translations of the former words are none of these. */
export const withSource = (line: DubLine, source: string): DubLine =>
  withFields(line, { source, merge_parts: speakersOnly(line.merge_parts), cue_source_id: undefined, words: {} });
