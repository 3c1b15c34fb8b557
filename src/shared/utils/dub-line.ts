import type { Attribution, DubSegment, ImportedCue, MergePart, TranslationPlan } from '#shared/wire/dubbing.ts';
import { isRecord } from './parse-record.ts';

type Check = (value: unknown) => boolean;
type Checks<Fields> = Readonly<Record<keyof Fields & string, Check>>;
/** The fields that are named one by one, without those that a backend adds of its own. */
type Known<Fields> = { [Name in keyof Fields as string extends Name ? never : Name]: Fields[Name] };

const isText: Check = (value) => typeof value === 'string';
const isNumber: Check = (value) => typeof value === 'number' && Number.isFinite(value);
const isFlag: Check = (value) => typeof value === 'boolean';
const areTexts: Check = (value) => Array.isArray(value) && value.every(isText);
const recordOf =
  (check: Check): Check =>
  (value) =>
    isRecord(value) && Object.values(value).every(check);
const recordWith =
  (checks: Readonly<Record<string, Check>>): Check =>
  (value) =>
    isRecord(value) && oddFields(value, checks).length === 0;

/** What has another type than it should. Backends send `null` for what is missing. */
const oddFields = (record: Record<string, unknown>, checks: Readonly<Record<string, Check>>): string[] =>
  Object.keys(checks).filter((name) => (record[name] ?? null) !== null && !checks[name]!(record[name]));

const ATTRIBUTION: Checks<Attribution> = {
  speaker_id: isText,
  profile_id: isText,
  direction: isText,
  gain: isNumber,
  target_lang: isText,
};
const PART: Checks<MergePart> = { ...ATTRIBUTION, textStart: isNumber, textEnd: isNumber };
const CUE: Checks<ImportedCue> = { id: isText, text: isText };
const PLAN: Checks<TranslationPlan> = {
  status: isText,
  est_dur_s: isNumber,
  available_s: isNumber,
  est_overrun_s: isNumber,
  suggested_text: isText,
};

const areParts: Check = (value) => Array.isArray(value) && value.every(recordWith(PART));

const LINE: Checks<Omit<Known<DubSegment>, 'id'>> = {
  ...ATTRIBUTION,
  start: isNumber,
  end: isNumber,
  original_duration: isNumber,
  text: isText,
  text_original: isText,
  translations: recordOf(isText),
  translate_errors: recordOf(isText),
  translate_error: isText,
  translate_degraded: isText,
  translation_skipped: isFlag,
  skipped_langs: areTexts,
  plan: recordWith(PLAN),
  agent_generated_lang: isText,
  agent_generated_langs: areTexts,
  instruct: isText,
  speed: isNumber,
  effect_preset: isText,
  merge_parts: areParts,
  merge_parts_original: areParts,
  webvtt_source: recordWith(CUE),
  srt_source: recordWith(CUE),
  cue_source_id: isText,
  qc_drift: isNumber,
  qc_flagged: isFlag,
  qc_recognized: isText,
  qc_measured_start: isNumber,
  qc_measured_end: isNumber,
  sync_ratio: isNumber,
  fit_status: recordWith({ status: isText, overflow_s: isNumber }),
  findings_by_lang: recordOf((value) => recordWith(LINE)(value)),
};

/** A dub's line without the fields that can't be worked with; the same one when all can. Older lines have numbers for ids. */
export function withSoundFields<Line extends Record<string, unknown>>(line: Line): Line {
  const odd = oddFields(line, LINE);
  return odd.length === 0
    ? line
    : (Object.fromEntries(Object.entries(line).filter(([name]) => !odd.includes(name))) as Line);
}

/** Whether the lines of a dub that came from somebody else can be worked with. */
export const areSoundLines = (lines: unknown): lines is Record<string, unknown>[] =>
  Array.isArray(lines) && lines.every((line) => isRecord(line) && withSoundFields(line) === line);
