import { withoutEnding } from '#page/lib/files/without-ending.ts';
import { splitScripts } from './scripts.ts';
import { lacksLanguage } from './setup-issue.ts';
import { OUTPUTS, type Value } from './values.ts';
import {
  CONDITION_BRANCHES,
  ENTRY_KINDS,
  LIMITS,
  PEAK_DB,
  type ConditionBranch,
  type WorkflowConnection,
  type WorkflowDocument,
  type WorkflowScript,
  type WorkflowStep,
} from './workflow.ts';

type InvalidCode = 'graph' | 'unsupported' | 'voice' | 'scripts' | 'media' | 'language' | 'condition';

/** Why a workflow can't run; `workflowRun.invalid_<code>` says it to people. */
export class WorkflowValidationError extends Error {
  override readonly name = 'WorkflowValidationError';
  readonly code: InvalidCode;

  constructor(code: InvalidCode) {
    super(code);
    this.code = code;
  }
}

/** One of these goes through all steps at a time. */
export interface WorkflowInput extends WorkflowScript {
  /** The clip in the run store; absent for a script. */
  sourceId?: string;
}

export interface WorkflowRunPlan {
  /** In the order in which they are first reached, the entry first. */
  steps: WorkflowStep[];
  scripts: WorkflowInput[];
  /** All that the outputs depend on beside their input: while it stays the same, finished ones stay. */
  signature: string;
  /** Where each step leads that has one way on. */
  next: Record<string, string>;
  branches: Record<string, Record<ConditionBranch, string>>;
}

function check(holds: unknown, code: InvalidCode): asserts holds {
  if (!holds) throw new WorkflowValidationError(code);
}

/** A workflow has one beginning: what stands beside the first one keeps it from running. */
export const surplusEntry = ({ steps }: WorkflowDocument): WorkflowStep | undefined =>
  steps.filter(({ kind }) => ENTRY_KINDS.includes(kind))[1];

function findEntry(document: WorkflowDocument): WorkflowStep {
  const { steps, connections } = document;
  const entry = steps.find(({ kind }) => ENTRY_KINDS.includes(kind));
  const ids = new Set(steps.map(({ id }) => id));
  check(entry && !surplusEntry(document) && ids.size === steps.length, 'graph');
  check(
    connections.every(({ source, target }) => ids.has(source) && ids.has(target)),
    'graph',
  );
  const entered = new Set(connections.map(({ target }) => target));
  check(
    steps.every((step) => entered.has(step.id) !== (step === entry)),
    'graph',
  );
  return entry;
}

type Route = Pick<WorkflowRunPlan, 'steps' | 'next' | 'branches'>;

/** Follows every way from the entry, and checks that each step can use what it is given. */
function walk({ steps, connections }: WorkflowDocument, entry: WorkflowStep): Route {
  const route: Route = { steps: [], next: {}, branches: {} };
  const byId = new Map(steps.map((step) => [step.id, step]));
  const leaving = Map.groupBy(connections, ({ source }) => source);
  const reached = new Map<string, Value>();
  const path = new Set<string>();

  function visit(id: string, value: Value): void {
    const step = byId.get(id)!;
    check(!path.has(id), 'graph');
    if (reached.has(id)) return check(reached.get(id) === value, 'unsupported');
    reached.set(id, value);
    route.steps.push(step);
    path.add(id);
    go(step, value, leaving.get(id) ?? []);
    path.delete(id);
  }

  function go(step: WorkflowStep, value: Value, outputs: WorkflowConnection[]): void {
    if (step.kind === 'end') return check(outputs.length === 0, 'graph');
    if (step.kind === 'condition') {
      check(OUTPUTS.condition?.[value], 'unsupported');
      check(step.text.trim(), 'condition');
      const [yes, no] = CONDITION_BRANCHES.map((branch) => outputs.find((one) => one.sourceHandle === branch)?.target);
      check(outputs.length === 2 && yes && no, 'graph');
      route.branches[step.id] = { yes, no };
      visit(yes, value);
      return visit(no, value);
    }
    const [output, ...others] = outputs;
    check(output && others.length === 0 && !output.sourceHandle, 'graph');
    const made = OUTPUTS[step.kind]?.[value];
    check(made, 'unsupported');
    check(step.kind !== 'translate' || !lacksLanguage(step), 'language');
    check((step.kind !== 'speak' && step.kind !== 'convert') || step.voiceId?.trim(), 'voice');
    route.next[step.id] = output.target;
    visit(output.target, made);
  }

  visit(entry.id, entry.kind === 'audio' ? 'audio' : 'text');
  check(route.steps.length === steps.length, 'graph');
  check(steps.length >= 3, 'unsupported');
  return route;
}

function inputsOf({ kind, media = [], scripts = [], text }: WorkflowStep): WorkflowInput[] {
  if (kind === 'audio') {
    check(media.length > 0 && media.length <= LIMITS.inputs, 'media');
    return media.map(({ id, name }) => ({ name: withoutEnding(name), text: '', sourceId: id }));
  }
  const inputs =
    scripts.length > 0
      ? scripts
      : splitScripts(text).map((script, index) => ({ name: String(index + 1), text: script }));
  check(inputs.length <= LIMITS.inputs, 'scripts');
  check(
    inputs.every((input) => input.text.trim() && input.text.length <= LIMITS.text),
    'scripts',
  );
  return inputs;
}

/** What of a step its output depends on: neither its name nor its place. */
function essenceOf({ id, kind, text, ...settings }: WorkflowStep): object {
  const { voiceId, language, speed = 1, sourceLanguage, provider, match, targetDb = PEAK_DB.usual } = settings;
  switch (kind) {
    case 'speak':
    case 'convert':
      return { id, kind, voiceId, language: language || 'Auto', speed };
    case 'normalize':
      return { id, kind, targetDb };
    case 'translate':
      return { id, kind, sourceLanguage, language, provider: provider || 'argos' };
    case 'condition':
      return { id, kind, text, match: match || 'contains' };
    default:
      return { id, kind };
  }
}

/** Fails with a `WorkflowValidationError`. `engine` tells which engines would do the work. */
export function compileWorkflow(document: WorkflowDocument, engine = ''): WorkflowRunPlan {
  const entry = findEntry(document);
  const route = walk(document, entry);
  const scripts = inputsOf(entry);
  const edges = document.connections.map(
    ({ source, target, sourceHandle = '' }) => `${source}>${target}>${sourceHandle}`,
  );
  const signature = JSON.stringify({ engine, steps: route.steps.map(essenceOf), edges: edges.toSorted() });
  return { ...route, scripts, signature };
}
