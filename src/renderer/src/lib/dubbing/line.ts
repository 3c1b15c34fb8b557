import type { Attribution, DubSegment, MergePart } from '#shared/wire/dub-line.ts';
import { unlessEmpty, withFields } from './line-fields.ts';

type Findings = Pick<
  DubSegment,
  | 'plan'
  | 'translate_degraded'
  | 'text_edited'
  | 'sync_ratio'
  | 'fit_status'
  | 'qc_drift'
  | 'qc_flagged'
  | 'qc_recognized'
  | 'qc_measured_start'
  | 'qc_measured_end'
>;

/** What a line says in one language, and what is known of that. */
export interface Words extends Findings {
  /** Without a translation the line says there what its source says. */
  text?: string | undefined;
  merge_parts?: MergePart[] | undefined;
  /** Why the last translation failed. */
  error?: string | undefined;
  /** Somebody has accepted that the line has no translation. */
  isSkipped?: boolean | undefined;
  isByAgent?: boolean | undefined;
  rate_ratio?: unknown;
  rate_error?: unknown;
  translate_literal?: unknown;
  translate_critique?: unknown;
}

type Facts =
  | 'id'
  | 'start'
  | 'end'
  | 'original_duration'
  | 'instruct'
  | 'speed'
  | 'effect_preset'
  | 'webvtt_source'
  | 'srt_source';

/** One line of a dub, in all of its languages. */
export interface DubLine extends Pick<DubSegment, Facts>, Attribution {
  /** What the film says. */
  source: string;
  /** Who says which of these words. */
  merge_parts?: MergePart[] | undefined;
  /** The imported cue whose exact words these are. */
  cue_source_id?: string | undefined;
  /** By the code of a language. */
  words: Readonly<Record<string, Words>>;
}

const NONE: Words = {};

export const wordsIn = ({ words }: DubLine, code: string | undefined): Words => words[code ?? ''] ?? NONE;

/** What the line says in a language: its translation, or else the words of its source. */
export const textIn = (line: DubLine, code: string | undefined): string => wordsIn(line, code).text ?? line.source;

export const partsIn = (line: DubLine, code: string | undefined): MergePart[] | undefined =>
  wordsIn(line, code).text === undefined ? line.merge_parts : wordsIn(line, code).merge_parts;

/** The imported cue that may stand for the line there. */
export const cueIn = (line: DubLine, code: string | undefined): string | undefined =>
  wordsIn(line, code).text === undefined ? line.cue_source_id : undefined;

export const isTranslated = ({ words }: DubLine): boolean =>
  Object.values(words).some(({ text }) => text !== undefined);

/** Another text than the source's shows there, or the trace of a translation. */
export function isRestorable(line: DubLine, code: string | undefined): boolean {
  const { error, translate_degraded: degraded, isSkipped } = wordsIn(line, code);
  return textIn(line, code) !== line.source || Boolean(error || degraded || isSkipped);
}

/** The line with these words in a language, of which nothing else is known. */
export const withWords = (line: DubLine, code: string | undefined, words: Words): DubLine =>
  withFields(line, { words: withFields(line.words, { [code ?? '']: unlessEmpty(withFields<Words>({}, words)) }) });

/** The line with the same change to what is known of its words in each language. */
export function withEachWords(line: DubLine, fields: Words): DubLine {
  const words = Object.entries(line.words).map(([code, known]) => [code, unlessEmpty(withFields(known, fields))]);
  return withFields(line, { words: withFields(line.words, Object.fromEntries(words) as DubLine['words']) });
}
