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

export interface Position {
  x: number;
  y: number;
}

/** An imported clip. Its sound lies in the run store, under its id. */
export interface WorkflowMediaFile {
  id: string;
  name: string;
  /** Empty when unknown. */
  type: string;
  size: number;
}

export interface WorkflowScript {
  name: string;
  text: string;
}

/** A setting that is absent has its usual value; each kind of step reads its own. */
export interface WorkflowStep {
  id: string;
  kind: StepKind;
  position: Position;
  /** Empty: the step is called by its kind. */
  title: string;
  /** Scripts, between lines of three hyphens; the phrase of a condition; what an agent or a call is to do. */
  text: string;
  phone: string;
  voiceId?: string;
  language?: string;
  speed?: number;
  sourceLanguage?: string;
  provider?: 'argos' | 'nllb';
  match?: ConditionMatch;
  media?: WorkflowMediaFile[];
  targetDb?: number;
  /** Imported ones, which take the place of `text`. */
  scripts?: WorkflowScript[];
}

export interface WorkflowConnection {
  id: string;
  source: string;
  target: string;
  /** Which output of a condition; absent for the only output of any other step. */
  sourceHandle?: string;
}

export interface WorkflowDocument {
  id: string;
  name: string;
  /** The name stands in for one, and follows the interface's language. */
  autoNamed?: boolean;
  updatedAt: number;
  steps: WorkflowStep[];
  connections: WorkflowConnection[];
}

/** What the run store still has to delete. */
export interface WorkflowCleanupTask {
  media: string[];
  /** Documents whose run goes. */
  runs: string[];
}

export interface WorkflowLibrary {
  version: 1;
  activeId: string;
  documents: WorkflowDocument[];
  cleanup?: WorkflowCleanupTask[];
}
