import * as v from 'valibot';
import { ifSound, soundEntries, soundList, usually } from '#shared/utils/stored.ts';

/** In the order in which they are offered. */
export const STEP_KINDS = [
  'start',
  'agent',
  'speak',
  'condition',
  'call',
  'normalize',
  'audio',
  'transcribe',
  'translate',
  'convert',
  'end',
] as const;
export type StepKind = (typeof STEP_KINDS)[number];

/** Their free text is what somebody is to do. No run carries them out. */
export const TEXT_KINDS: readonly StepKind[] = ['agent', 'call'];

/** A workflow begins with one of these; nothing leads into them. */
export const ENTRY_KINDS: readonly StepKind[] = ['start', 'audio'];

export const CONDITION_MATCHES = ['contains', 'equals', 'starts', 'ends'] as const;
export type ConditionMatch = (typeof CONDITION_MATCHES)[number];

export const CONDITION_BRANCHES = ['yes', 'no'] as const;
export type ConditionBranch = (typeof CONDITION_BRANCHES)[number];

/** The most that a document holds. Fields take no more, and what is longer is cut when it is read. */
export const LIMITS = {
  name: 120,
  text: 20_000,
  phone: 80,
  language: 80,
  voiceId: 200,
  inputs: 50,
  mediaBytes: 64 * 1024 * 1024,
} as const;
export const SPEED = { min: 0.5, max: 2, usual: 1 } as const;
export const PEAK_DB = { min: -24, max: -1, usual: -2 } as const;

const text = (longest: number) =>
  v.pipe(
    v.string(),
    v.transform((words) => words.slice(0, longest)),
  );
const textOr = (usual: string, longest: number) => usually(text(longest), usual);
const within = ({ min, max, usual }: { min: number; max: number; usual: number }) =>
  usually(v.pipe(v.number(), v.finite(), v.toMinValue(min), v.toMaxValue(max)), usual);
const inputs = <const Input extends v.GenericSchema>(input: Input) =>
  v.pipe(
    soundEntries(input),
    v.transform((all) => all.slice(0, LIMITS.inputs)),
  );

const position = v.object({ x: v.pipe(v.number(), v.finite()), y: v.pipe(v.number(), v.finite()) });
export type Position = v.InferOutput<typeof position>;

/** An imported clip. Its sound lies in the run store, under its id. */
const media = v.object({
  id: text(80),
  name: text(LIMITS.name),
  /** Empty when unknown. */
  type: textOr('', 80),
  size: v.pipe(v.number(), v.gtValue(0), v.maxValue(LIMITS.mediaBytes)),
});
export type WorkflowMediaFile = v.InferOutput<typeof media>;

const script = v.object({ name: text(LIMITS.name), text: text(LIMITS.text) });
export type WorkflowScript = v.InferOutput<typeof script>;

const core = {
  id: v.string(),
  kind: v.picklist(STEP_KINDS),
  position,
  /** Empty: the step is called by its kind. */
  title: textOr('', LIMITS.name),
  /** Scripts, between lines of three hyphens; the phrase of a condition; what an agent or a call is to do. */
  text: textOr('', LIMITS.text),
  phone: textOr('', LIMITS.phone),
};
const settings = {
  voiceId: textOr('', LIMITS.voiceId),
  language: textOr('Auto', LIMITS.language),
  speed: within(SPEED),
  sourceLanguage: textOr('', LIMITS.language),
  provider: usually(v.picklist(['argos', 'nllb']), 'argos'),
  match: usually(v.picklist(CONDITION_MATCHES), 'contains'),
  media: inputs(media),
  targetDb: within(PEAK_DB),
  /** Imported ones, which take the place of `text`. */
  scripts: inputs(script),
};
const step = v.object({ ...core, ...settings });
/** A setting that is absent has its usual value; each kind of step reads its own. */
export type WorkflowStep = Pick<v.InferOutput<typeof step>, keyof typeof core> & Partial<v.InferOutput<typeof step>>;

const connection = v.object({
  id: v.string(),
  source: v.string(),
  target: v.string(),
  /** Which output of a condition; absent for the only output of any other step. */
  sourceHandle: ifSound(v.string()),
});
export type WorkflowConnection = v.InferOutput<typeof connection>;

export const storedDocument = v.object({
  id: v.string(),
  name: v.string(),
  /** The name stands in for one, and follows the interface's language. */
  autoNamed: usually(v.boolean(), false),
  updatedAt: v.fallback(v.number(), () => Date.now()),
  steps: soundList(step),
  connections: soundEntries(connection),
});
export interface WorkflowDocument extends Omit<v.InferOutput<typeof storedDocument>, 'steps' | 'autoNamed'> {
  autoNamed?: boolean;
  steps: WorkflowStep[];
}

/** What the run store still has to delete. */
const cleanupTask = v.object({
  media: v.array(v.string()),
  /** Documents whose run goes. */
  runs: v.array(v.string()),
});
export type WorkflowCleanupTask = v.InferOutput<typeof cleanupTask>;

export const storedLibrary = v.object({
  version: v.literal(1),
  activeId: ifSound(v.string()),
  documents: soundEntries(storedDocument),
  cleanup: soundEntries(cleanupTask),
});
export interface WorkflowLibrary {
  version: 1;
  activeId: string;
  documents: WorkflowDocument[];
  cleanup?: WorkflowCleanupTask[];
}
