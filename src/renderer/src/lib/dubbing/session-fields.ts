import * as v from 'valibot';
import { agentIds } from '#shared/wire/agents.ts';
import { type DubSegment, withSoundFields } from '#shared/wire/dub-line.ts';
import { type FitOptions, timings } from '#shared/wire/dubbing.ts';
import type { DubProject } from '#shared/wire/projects.ts';
import { codeOfNamed } from '#shared/utils/code-of-named.ts';
import { ifSound, readSound, soundEntries, soundList, soundValues, usually } from '#shared/utils/stored.ts';
import type { PublicFailure } from '../failure/public-failure.ts';
import type { TaskEvent } from '../tasks/event-stream.ts';
import { exportPreferences } from './export-preferences.ts';
import { isLanguageCode } from './languages.ts';
import { withFields } from './line-fields.ts';
import type { DubLine } from './line.ts';
import { MIN_SEG_DUR } from './timeline.ts';

const MAX_INSTRUCTIONS = 5000;

const text = usually(v.string(), '');
const between = (lowest: number, highest = Infinity) =>
  v.pipe(v.number(), v.finite(), v.minValue(lowest), v.maxValue(highest));
const wholeBetween = (lowest: number, highest: number) => v.pipe(between(lowest, highest), v.integer());
const timing = v.picklist(timings);
const id = usually(v.nullable(v.pipe(v.string(), v.regex(/^[\w-]{1,128}$/))), null);
const languageCode = v.custom<string>(isLanguageCode);
const dialect = ifSound(v.pipe(v.string(), v.regex(/^[a-z]{2,3}-[a-z]{2,4}$/i)));

const target = v.object({ lang: v.string(), code: languageCode });
export type DubTarget = v.InferOutput<typeof target>;

/** Odd times are no reason to lose the words: the line takes the time between them. */
function withSoundTimes(line: DubSegment): DubSegment {
  const times = [line.start, line.end].filter(Number.isFinite).map((time) => Math.max(0, time));
  const start = times.length > 0 ? Math.min(...times) : 0;
  const end = Math.max(start, ...times);
  return withFields(line, { start, end: end > start ? end : start + MIN_SEG_DUR });
}

/** Some backends write null for what they don't know. */
const withoutNulls = <Line extends object>(line: Line): Line =>
  Object.values(line).includes(null)
    ? (Object.fromEntries(Object.entries(line).filter(([, value]) => value !== null)) as Line)
    : line;

const line = v.pipe(
  v.looseObject({ id: v.string(), text: v.string() }),
  v.transform((stored) => withSoundTimes(withSoundFields(withoutNulls(stored)) as DubSegment)),
);

const fitOptions = v.object({
  allow_video_retime: ifSound(v.boolean()),
  gap_guard_s: ifSound(between(0)),
  min_audio_rate: ifSound(between(0.5, 1)),
  max_audio_only_rate: ifSound(between(1)),
  audio_rate_cap: ifSound(between(1)),
  video_slow_cap: ifSound(between(1)),
} satisfies Record<keyof FitOptions, v.GenericSchema>);

/** What a saved dub has, too: the work, and how it is done. */
const work = {
  jobId: id,
  /** A link's address, where the source came from one. */
  filename: text,
  inputType: usually(v.picklist(['video', 'audio']), 'video'),
  phase: usually(
    v.picklist([
      'idle',
      'preparing',
      'transcribing',
      'translating',
      'generating',
      'importing',
      'cleaning',
      'mirroring',
      'editing',
      'done',
    ]),
    'idle',
  ),
  segments: soundEntries(line),
  /** As it was recognised. Earlier versions have kept the name that a server gave it. */
  sourceLang: usually(v.pipe(v.string(), v.transform(codeOfNamed)), ''),
  /** As somebody has chosen it. */
  sourceLanguage: ifSound(languageCode),
  /** The English name of the language that the lines are shown in. */
  target: usually(v.string(), 'Spanish'),
  multiTargets: soundEntries(target),
  quality: usually(v.picklist(['fast', 'autofit', 'cinematic', 'agent']), 'fast'),
  autoGlossary: usually(v.boolean(), true),
  reflectPass: usually(v.boolean(), true),
  condenseSuggest: usually(v.boolean(), false),
  dialect,
  translationInstructions: ifSound(
    v.pipe(
      v.string(),
      v.transform((words) => words.slice(0, MAX_INSTRUCTIONS)),
    ),
  ),
  timingStrategy: usually(timing, 'strict_slot'),
  voiceMatch: usually(v.picklist(['per_line', 'consistent']), 'per_line'),
  fitOptions: ifSound(fitOptions),
  numSpeakers: ifSound(wholeBetween(1, 20)),
  steps: ifSound(wholeBetween(8, 64)),
  guidance: ifSound(between(0, 4)),
  speed: ifSound(between(0.5, 2)),
  instruct: ifSound(v.string()),
  /** Of the last render, in whatever language. */
  generatedTiming: ifSound(timing),
  /** By language. Earlier versions have kept only that of the last render. */
  timingByLang: soundValues(timing),
  /** The languages that were spoken. */
  tracks: soundEntries(v.string()),
  /** By language and line: what each clip was made from. */
  fingerprintsByLang: soundValues(
    v.pipe(
      soundValues(v.string()),
      v.check((lines) => Object.keys(lines).length > 0),
    ),
  ),
  exportOptions: usually(exportPreferences, {}),
};

const projectLink = v.object({ id: v.string(), name: v.string() });

/** How the work on it stands, which only the next page goes on with. */
const progress = {
  /** The backend's task that prepares or speaks for this job. */
  taskId: id,
  /** A step that was cut off and may still run on the backend. */
  recovery: usually(v.nullable(v.picklist(['transcribing', 'preparing', 'generating'])), null),
  /** 0 while it isn't known. */
  duration: usually(between(0), 0),
  /** How long the file says it is, where it was cut off before that. */
  fullDuration: ifSound(between(0)),
  agentCli: ifSound(v.picklist(agentIds)),
  /** The lines are a draft of what is said, and nobody has taken note of that. */
  rough: ifSound(v.boolean()),
  translationFallback: ifSound(v.boolean()),
  dialectIgnored: ifSound(v.boolean()),
  dialectUsed: dialect,
  /** Of the render that is on its way. */
  pendingTiming: ifSound(timing),
  project: ifSound(v.custom<DubProject>((value) => v.is(projectLink, value))),
  /** Whether the project has all of this as it is now. An earlier version may not have noted it. */
  isSaved: ifSound(v.boolean()),
  inputIssue: usually(v.nullable(v.picklist(['no_audio', 'invalid_media', 'unsupported', 'empty'])), null),
  batchProgress: ifSound(v.object({ current: v.number(), total: v.number(), language: v.string() })),
  /** Those that a run comes to after the one at work: where that is cut off, they still wait for their turn. */
  languagesLeft: ifSound(soundList(target)),
};

/** All that outlives the page. */
export const keptSession = v.object({ ...work, ...progress });
export type KeptSession = v.InferOutput<typeof keptSession>;

export const KEPT_FIELDS = Object.keys(keptSession.entries) as (keyof KeptSession)[];
export const WORK_FIELDS = Object.keys(work) as (keyof typeof work)[];

export type DubPhase = KeptSession['phase'];
/** In these phases no step is at work. */
export const isSettled = (phase: DubPhase): boolean => phase === 'idle' || phase === 'editing' || phase === 'done';
export type DubRecovery = NonNullable<KeptSession['recovery']>;
export type DubInputIssue = NonNullable<KeptSession['inputIssue']>;
export type TranslationQuality = KeptSession['quality'];

/** The source that is being dubbed, its lines, and how the work on it stands. There is one at a time. */
export interface DubSession extends Omit<KeptSession, 'segments'> {
  segments: DubLine[];
  /** By language: the task that spoke it last. The same lines may sound otherwise after another one. */
  rendersByLang: Record<string, string>;
  /** The file that its lines are to come from. Until they do, nobody need listen to the source. */
  subtitles?: File | undefined;
  subtitleImport?: { file: string; stats: Record<string, number> } | undefined;
  agentPass?: { stage: 'measuring' | 'rerendering' | 'adapting'; pass: number; remaining: number } | undefined;
  event: TaskEvent | null;
  /** A message, or a code that the page has words for. */
  error: string | null;
  failure: PublicFailure | null;
  /** The event of a step that found no model for recognising speech. */
  asrModelMissing: TaskEvent | null;
}

export const initial: DubSession = {
  ...readSound(keptSession, {}),
  segments: [],
  isSaved: false,
  rendersByLang: {},
  event: null,
  error: null,
  failure: null,
  asrModelMissing: null,
};
