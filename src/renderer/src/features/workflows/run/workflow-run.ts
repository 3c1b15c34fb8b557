import { isRecord } from '#shared/utils/parse-record.ts';
import { LIMITS } from '../document/workflow.ts';

export const ITEM_STATES = ['ready', 'running', 'done', 'failed', 'cancelled'] as const;

/** One script or clip on its way through the steps. */
export interface WorkflowRunItem {
  name: string;
  text: string;
  /** The clip that it begins with; absent for a script. */
  sourceId?: string;
  state: (typeof ITEM_STATES)[number];
  /** What each step has made, by the step's id: nothing of it is made twice. */
  audio: Record<string, Blob>;
  texts?: Record<string, string>;
  /** A sound that a step has made and that is still on its way here: where the backend keeps it. */
  arriving?: { stepId: string; address: string };
  /** The step that works on it; of a finished item the end that it came to. */
  stepId?: string;
  /** Whose output is the result. */
  outputStep?: string;
  /** A text key that begins with "workflowRun.", or what is shown as it is. */
  error?: string;
}

export interface WorkflowRun {
  version: 1;
  /** Of the plan that it was made for: another plan needs another run. */
  signature: string;
  updatedAt: number;
  items: WorkflowRunItem[];
}

/** Its items can be changed without changing the first one's. The sounds themselves are shared. */
export const copyRun = (run: WorkflowRun): WorkflowRun => ({
  ...run,
  items: run.items.map((item) => ({ ...item, audio: { ...item.audio }, texts: { ...item.texts } })),
});

const isText = (value: unknown) => typeof value === 'string';
const isTextOrAbsent = (value: unknown) => value === undefined || isText(value);
const isSound = (value: unknown) => value instanceof Blob && value.size > 0;

const isItem = (value: unknown): boolean =>
  isRecord(value) &&
  (ITEM_STATES as readonly unknown[]).includes(value['state']) &&
  isText(value['name']) &&
  isText(value['text']) &&
  isTextOrAbsent(value['sourceId']) &&
  isTextOrAbsent(value['outputStep']) &&
  (value['arriving'] === undefined || (isRecord(value['arriving']) && isText(value['arriving']['address']))) &&
  isRecord(value['audio']) &&
  Object.values(value['audio']).every(isSound) &&
  (value['texts'] === undefined || (isRecord(value['texts']) && Object.values(value['texts']).every(isText)));

/** What was stored may be from another version or damaged: a run is taken whole or not at all. */
export function checkRun(value: unknown): WorkflowRun | null {
  if (!isRecord(value) || value['version'] !== 1 || !isText(value['signature'])) return null;
  const items = value['items'];
  if (!Array.isArray(items) || items.length === 0 || items.length > LIMITS.inputs || !items.every(isItem)) return null;
  return value as unknown as WorkflowRun;
}
