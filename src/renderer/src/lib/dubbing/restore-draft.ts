import { agentIds } from '#shared/wire/agents.ts';
import { withSoundFields } from '#shared/wire/dub-line.ts';
import { fieldsOf, isRecord, parseRecord } from '#shared/utils/parse-record.ts';
import type { DubSegment } from '#shared/wire/dub-line.ts';
import { type FitOptions, timings } from '#shared/wire/dubbing.ts';
import type { DubProject } from '#shared/wire/projects.ts';
import { translationTargetCode } from '../languages/language-codes.ts';
import type { DubRecovery, DubSession, DubTarget } from './dub-session.ts';
import { restoreExportPreferences } from './export-preferences.ts';
import { DUB_INPUT_ISSUES } from './input-issues.ts';
import { isLanguageCode } from './languages.ts';
import { unlessEmpty, withFields } from './line-fields.ts';
import { linesIn } from './line-language.ts';
import { INVALID_TRANSLATION, isProviderErrorText } from './provider-errors.ts';
import { MIN_SEG_DUR } from './timeline.ts';

const MAX_INSTRUCTIONS = 5000;

const isText = (value: unknown): value is string => typeof value === 'string';
const textOf = (value: unknown) => (isText(value) ? value : undefined);
const flagOf = (value: unknown) => (typeof value === 'boolean' ? value : undefined);
const between = (value: unknown, lowest: number, highest = Infinity) =>
  typeof value === 'number' && Number.isFinite(value) && value >= lowest && value <= highest ? value : undefined;
const wholeBetween = (value: unknown, lowest: number, highest: number) =>
  Number.isInteger(value) ? between(value, lowest, highest) : undefined;
const oneOf = <Value extends string>(values: readonly Value[], value: unknown) =>
  values.find((known) => known === value);
const idOf = (value: unknown) => (isText(value) && /^[\w-]{1,128}$/.test(value) ? value : null);
const dialectOf = (value: unknown) => (isText(value) && /^[a-z]{2,3}-[a-z]{2,4}$/i.test(value) ? value : undefined);

const QUALITIES = ['fast', 'autofit', 'cinematic', 'agent'] as const;

const isLine = (value: unknown): value is DubSegment => isRecord(value) && isText(value['id']) && isText(value['text']);

/** Odd times are no reason to lose the words: the line takes the time between them. */
function withSoundTimes(line: DubSegment): DubSegment {
  const times = [line.start, line.end].filter(Number.isFinite).map((time) => Math.max(0, time));
  const start = times.length > 0 ? Math.min(...times) : 0;
  const end = Math.max(start, ...times);
  return withFields(line, { start, end: end > start ? end : start + MIN_SEG_DUR });
}

/** Older translations may be the error pages of a translator: the line then has failed, and says what its source says. */
function withoutErrorPages(line: DubSegment, target: string | undefined): DubSegment {
  const original = textOf(line.text_original) ?? line.text;
  const translations = Object.entries(line.translations ?? {});
  const pages = translations.filter(([, text]) => isProviderErrorText(text)).map(([code]) => code);
  const isPage = isProviderErrorText(line.text);
  if (pages.length === 0 && !isPage) return withFields(line, { text_original: original });
  const rejected = isPage && target ? [...pages, target] : pages;
  const older = !line.translate_errors && line.translate_error && target ? { [target]: line.translate_error } : {};
  return withFields(line, {
    text: isPage ? original : line.text,
    text_original: original,
    translations: unlessEmpty(Object.fromEntries(translations.filter(([code]) => !pages.includes(code)))),
    translate_error: INVALID_TRANSLATION,
    translate_errors:
      unlessEmpty({
        ...older,
        ...line.translate_errors,
        ...Object.fromEntries(rejected.map((code) => [code, INVALID_TRANSLATION])),
      }) ?? line.translate_errors,
  });
}

/** An agent can only have written what is there. */
function withAgentLanguages(line: DubSegment): DubSegment {
  const { agent_generated_lang: shown, agent_generated_langs: listed } = line;
  if (shown === undefined && listed === undefined) return line;
  const named: unknown[] = [...(Array.isArray(listed) ? listed : []), shown];
  const languages = named.filter((code): code is string => isLanguageCode(code) && isText(line.translations?.[code]));
  return withFields(line, {
    agent_generated_langs: unlessEmpty([...new Set(languages)]),
    agent_generated_lang: shown && languages.includes(shown) ? shown : undefined,
  });
}

function restoreFingerprints(value: unknown): DubSession['fingerprintsByLang'] {
  const languages = Object.entries(fieldsOf(value)).map(([code, lines]) => [
    code,
    Object.fromEntries(Object.entries(fieldsOf(lines)).filter(([, fingerprint]) => isText(fingerprint))),
  ]);
  return Object.fromEntries(languages.filter(([, lines]) => Object.keys(lines!).length > 0));
}

function restoreFitOptions(value: unknown): FitOptions | undefined {
  if (!isRecord(value)) return undefined;
  const options: FitOptions = {
    allow_video_retime: flagOf(value['allow_video_retime']),
    gap_guard_s: between(value['gap_guard_s'], 0),
    min_audio_rate: between(value['min_audio_rate'], 0.5, 1),
    max_audio_only_rate: between(value['max_audio_only_rate'], 1),
    audio_rate_cap: between(value['audio_rate_cap'], 1),
    video_slow_cap: between(value['video_slow_cap'], 1),
  };
  return withFields({}, options);
}

/** A step that was cut off can go on only where the backend's ids for it are known. */
function recoveryOf(stored: Record<string, unknown>, jobId: string | null, taskId: string | null): DubRecovery | null {
  const step = stored['recovery'] || stored['phase'];
  if (!jobId) return null;
  if (step === 'transcribing') return step;
  return taskId && (step === 'preparing' || step === 'generating') ? step : null;
}

const isTarget = (value: unknown): value is DubTarget =>
  isRecord(value) && isText(value['lang']) && isLanguageCode(value['code']);
const isProject = (value: unknown): value is DubProject =>
  isRecord(value) && isText(value['id']) && isText(value['name']);

function restore(stored: Record<string, unknown>, lines: unknown[], defaults: DubSession): DubSession {
  const target = textOf(stored['target']) ?? defaults.target;
  const code = translationTargetCode(target);
  const restored = lines
    .filter(isLine)
    .map((line) => withAgentLanguages(withoutErrorPages(withSoundTimes(withSoundFields(line)), code)));
  // A run through several languages shows each as it comes to it.
  const segments = stored['batchProgress'] && code ? linesIn(restored, code, code) : restored;
  const lastEnd = segments.reduce((latest, { end }) => Math.max(latest, end), 0);
  const jobId = idOf(stored['jobId']);
  const taskId = idOf(stored['taskId']);
  const dialectIgnored = stored['dialectIgnored'] === true;
  const { tracks, multiTargets, languagesLeft } = stored;
  const recovery = recoveryOf(stored, jobId, taskId);
  return {
    ...defaults,
    project: isProject(stored['project']) ? stored['project'] : undefined,
    isSaved: isProject(stored['project']) && flagOf(stored['isSaved']),
    jobId,
    taskId,
    phase: stored['phase'] === 'done' ? 'done' : segments.length > 0 ? 'editing' : 'idle',
    recovery,
    languagesLeft:
      recovery === 'generating' && Array.isArray(languagesLeft) ? languagesLeft.filter(isTarget) : undefined,
    segments,
    filename: textOf(stored['filename']) ?? '',
    sourceLang: textOf(stored['sourceLang']) ?? '',
    inputIssue: oneOf(DUB_INPUT_ISSUES, stored['inputIssue']) ?? null,
    duration: between(stored['duration'], 0) || lastEnd,
    inputType: stored['inputType'] === 'audio' ? 'audio' : 'video',
    tracks: Array.isArray(tracks) ? tracks.filter(isText) : [],
    timingStrategy: oneOf(timings, stored['timingStrategy']) ?? 'strict_slot',
    voiceMatch: stored['voiceMatch'] === 'consistent' ? 'consistent' : 'per_line',
    generatedTiming: oneOf(timings, stored['generatedTiming']),
    pendingTiming: oneOf(timings, stored['pendingTiming']),
    fingerprintsByLang: restoreFingerprints(stored['fingerprintsByLang']),
    sourceLanguage: isLanguageCode(stored['sourceLanguage']) ? stored['sourceLanguage'] : undefined,
    numSpeakers: wholeBetween(stored['numSpeakers'], 1, 20),
    steps: wholeBetween(stored['steps'], 8, 64),
    guidance: between(stored['guidance'], 0, 4),
    speed: between(stored['speed'], 0.5, 2),
    instruct: textOf(stored['instruct']),
    fitOptions: restoreFitOptions(stored['fitOptions']),
    exportOptions: restoreExportPreferences(stored['exportOptions']),
    translationFallback: stored['translationFallback'] === true,
    dialectIgnored,
    dialectUsed: dialectIgnored ? dialectOf(stored['dialectUsed']) : undefined,
    quality: oneOf(QUALITIES, stored['quality']) ?? defaults.quality,
    agentCli: oneOf(agentIds, stored['agentCli']),
    autoGlossary: flagOf(stored['autoGlossary']) ?? defaults.autoGlossary,
    reflectPass: flagOf(stored['reflectPass']) ?? defaults.reflectPass,
    condenseSuggest: flagOf(stored['condenseSuggest']) ?? defaults.condenseSuggest,
    translationInstructions: textOf(stored['translationInstructions'])?.slice(0, MAX_INSTRUCTIONS),
    dialect: dialectOf(stored['dialect']),
    target,
    multiTargets: Array.isArray(multiTargets) ? multiTargets.filter(isTarget) : defaults.multiTargets,
  };
}

/**
 * The session that a draft or a saved project describes, as far as it is sound. No step runs in it: one that was at
 * work is offered again where the backend may still know of it.
 */
export function restoreDubDraft(raw: unknown, defaults: DubSession): DubSession {
  const stored = isText(raw) ? parseRecord(raw) : fieldsOf(raw);
  const { segments } = stored;
  if (!Array.isArray(segments)) return defaults;
  try {
    return restore(stored, segments, defaults);
  } catch {
    return defaults;
  }
}
