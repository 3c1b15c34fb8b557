import { makeConnection, makeStep } from './make.ts';
import {
  CONDITION_BRANCHES,
  ENTRY_KINDS,
  type ConditionBranch,
  type Position,
  type StepKind,
  type WorkflowDocument,
  type WorkflowStep,
} from './workflow.ts';

/** Each gives a new document, and the very same one when nothing has changed. */

export function addWorkflowStep(document: WorkflowDocument, kind: StepKind, position?: Position): WorkflowDocument {
  const count = document.steps.length;
  const next = position ?? { x: 40 + (count % 3) * 275, y: 80 + Math.floor(count / 3) * 155 };
  return { ...document, updatedAt: Date.now(), steps: [...document.steps, makeStep(kind, next)] };
}

/** Where a next step can be attached: the only output, that of a condition, or null when all are taken. */
export type FreeOutput = 'plain' | ConditionBranch | null;

export function freeOutput(document: WorkflowDocument, step: WorkflowStep): FreeOutput {
  if (step.kind === 'end') return null;
  const leaving = document.connections.filter(({ source }) => source === step.id);
  if (step.kind !== 'condition') return leaving.length === 0 ? 'plain' : null;
  return CONDITION_BRANCHES.find((branch) => !leaving.some(({ sourceHandle }) => sourceHandle === branch)) ?? null;
}

export function connectWorkflowSteps(
  document: WorkflowDocument,
  source: string,
  target: string,
  handle?: string | null,
): WorkflowDocument {
  const has = (id: string) => document.steps.some((step) => step.id === id);
  const repeated = document.connections.some(
    (one) => one.source === source && one.target === target && (one.sourceHandle ?? '') === (handle ?? ''),
  );
  if (source === target || repeated || !has(source) || !has(target)) return document;
  const connection = makeConnection(source, target, handle ?? undefined);
  return { ...document, updatedAt: Date.now(), connections: [...document.connections, connection] };
}

/** Puts a new step beside the one it follows, where no other lies, and wires the two. */
export function addWorkflowStepAfter(document: WorkflowDocument, kind: StepKind, sourceId: string): WorkflowDocument {
  const source = document.steps.find(({ id }) => id === sourceId);
  if (!source) return addWorkflowStep(document, kind);
  const output = freeOutput(document, source);
  const x = source.position.x + 275;
  let y = source.position.y + (output === 'no' ? 155 : 0);
  const covers = ({ position }: WorkflowStep) => Math.abs(position.x - x) < 120 && Math.abs(position.y - y) < 80;
  while (document.steps.some(covers)) y += 155;

  const added = addWorkflowStep(document, kind, { x, y });
  if (!output || ENTRY_KINDS.includes(kind)) return added;
  return connectWorkflowSteps(added, sourceId, added.steps.at(-1)!.id, output === 'plain' ? undefined : output);
}

export function removeWorkflowStep(document: WorkflowDocument, stepId: string): WorkflowDocument {
  const steps = document.steps.filter(({ id }) => id !== stepId);
  if (steps.length === document.steps.length) return document;
  const connections = document.connections.filter(({ source, target }) => source !== stepId && target !== stepId);
  return { ...document, updatedAt: Date.now(), steps, connections };
}

export function moveWorkflowSteps(document: WorkflowDocument, places: ReadonlyMap<string, Position>): WorkflowDocument {
  const steps = document.steps.map((step) => {
    const position = places.get(step.id);
    return position ? { ...step, position } : step;
  });
  return { ...document, updatedAt: Date.now(), steps };
}

export function removeWorkflowConnection(document: WorkflowDocument, connectionId: string): WorkflowDocument {
  const connections = document.connections.filter(({ id }) => id !== connectionId);
  return connections.length === document.connections.length
    ? document
    : { ...document, updatedAt: Date.now(), connections };
}

/** Some settings, or what makes them of the step as it then is. */
export type StepChange = Partial<WorkflowStep> | ((step: WorkflowStep) => Partial<WorkflowStep>);

export function changeWorkflowStep(document: WorkflowDocument, stepId: string, change: StepChange): WorkflowDocument {
  if (!document.steps.some(({ id }) => id === stepId)) return document;
  const steps = document.steps.map((step) =>
    step.id === stepId ? { ...step, ...(typeof change === 'function' ? change(step) : change) } : step,
  );
  return { ...document, updatedAt: Date.now(), steps };
}
