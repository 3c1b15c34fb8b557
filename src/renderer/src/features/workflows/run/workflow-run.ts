import * as v from 'valibot';
import { ifSound, readAs, usually } from '#shared/utils/stored.ts';
import { LIMITS } from '../document/workflow.ts';
import { signatureNow } from './engines-at-work.ts';

export const ITEM_STATES = ['ready', 'running', 'done', 'failed', 'cancelled'] as const;

const text = v.string();
const sound = v.pipe(
  v.blob(),
  v.check(({ size }) => size > 0),
);

/** One script or clip on its way through the steps. */
const item = v.object({
  /** Its sounds lie under it. In a run of version 0.1 that is its place. */
  id: v.optional(v.union([text, v.number()])),
  name: text,
  text,
  /** The clip that it begins with; absent for a script. */
  sourceId: v.optional(text),
  state: v.picklist(ITEM_STATES),
  /** What each step has made, by the step's id: nothing of it is made twice. */
  audio: v.record(text, sound),
  texts: v.optional(v.record(text, text)),
  /** A sound that a step has made and that is still on its way here: where the backend keeps it. */
  arriving: v.optional(v.object({ stepId: usually(text, ''), address: text })),
  /** The step that works on it; of a finished item the end that it came to. */
  stepId: ifSound(text),
  /** Whose output is the result. */
  outputStep: v.optional(text),
  /** A text key that begins with "workflowRun.", or what is shown as it is. */
  error: ifSound(text),
});
const run = v.object({
  version: v.literal(1),
  /** Of the plan that it was made for. */
  signature: v.pipe(text, v.transform(signatureNow)),
  updatedAt: usually(v.number(), 0),
  items: v.pipe(
    v.array(item),
    v.minLength(1),
    v.maxLength(LIMITS.inputs),
    v.mapItems((one, index) => ({ ...one, id: one.id ?? index })),
  ),
});
export type WorkflowRun = v.InferOutput<typeof run>;
export type WorkflowRunItem = WorkflowRun['items'][number];

/** Its items can be changed without changing the first one's. The sounds themselves are shared. */
export const copyRun = (run: WorkflowRun): WorkflowRun => ({
  ...run,
  items: run.items.map((item) => ({ ...item, audio: { ...item.audio }, texts: { ...item.texts } })),
});

/** What was stored may be from another version or damaged: a run is taken whole or not at all. */
export const checkRun = (value: unknown): WorkflowRun | null => readAs(run, value) ?? null;
