import { makeConnection, makeStep } from './make.ts';
import { fitsBetween } from './values.ts';
import {
  CONDITION_BRANCHES,
  ENTRY_KINDS,
  type ConditionBranch,
  type Position,
  type StepKind,
  type WorkflowConnection,
  type WorkflowDocument,
  type WorkflowStep,
} from './workflow.ts';

/** Each gives a new document, and the very same one when nothing has changed. */

const COLUMN = 275;
const ROW = 155;
/** Of a card. */
const WIDTH = 200;

const lieTogether = (one: Position, other: Position) =>
  Math.abs(one.x - other.x) < WIDTH && Math.abs(one.y - other.y) < 80;

/** The place itself, or the first one below it where no step lies. */
function freePlace({ steps }: WorkflowDocument, { x, y }: Position): Position {
  let free = y;
  while (steps.some(({ position }) => lieTogether(position, { x, y: free }))) free += ROW;
  return { x, y: free };
}

export function addWorkflowStep(document: WorkflowDocument, kind: StepKind, position?: Position): WorkflowDocument {
  const count = document.steps.length;
  const next = position ?? freePlace(document, { x: 40 + (count % 3) * COLUMN, y: 80 + Math.floor(count / 3) * ROW });
  return { ...document, updatedAt: Date.now(), steps: [...document.steps, makeStep(kind, next)] };
}

/** Where a next step can be attached: the only output, that of a condition, or null when all are taken. */
type FreeOutput = 'plain' | ConditionBranch | null;

function freeOutput(document: WorkflowDocument, step: WorkflowStep): FreeOutput {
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

/**
 * How a new step joins the one it is to follow: at a free output, else in the only line that leaves it. Neither, when
 * the kind doesn't fit there.
 */
export function wayAfter(
  document: WorkflowDocument,
  source: WorkflowStep,
  kind: StepKind,
): Exclude<FreeOutput, null> | WorkflowConnection | undefined {
  if (ENTRY_KINDS.includes(kind)) return undefined;
  const output = freeOutput(document, source);
  if (output) return output;
  const [line, ...others] = document.connections.filter((one) => one.source === source.id);
  const target = document.steps.find(({ id }) => id === line?.target);
  const fits = target && others.length === 0 && kind !== 'end' && fitsBetween(source.kind, kind, target.kind);
  return fits ? line : undefined;
}

/** Puts a new step beside the one it follows, where no other lies, and wires the two. */
export function addWorkflowStepAfter(document: WorkflowDocument, kind: StepKind, sourceId: string): WorkflowDocument {
  const source = document.steps.find(({ id }) => id === sourceId);
  if (!source) return addWorkflowStep(document, kind);
  const way = wayAfter(document, source, kind);
  const beside = { x: source.position.x + COLUMN, y: source.position.y };
  if (typeof way === 'object') return addIntoLine(document, kind, way, beside);

  if (way === 'no') beside.y += ROW;
  const added = addWorkflowStep(document, kind, freePlace(document, beside));
  return way ? connectWorkflowSteps(added, sourceId, added.steps.at(-1)!.id, way === 'plain' ? undefined : way) : added;
}

function addIntoLine(
  document: WorkflowDocument,
  kind: StepKind,
  line: WorkflowConnection,
  place: Position,
): WorkflowDocument {
  const added = addWorkflowStep(makeRoom(document, place), kind, place);
  const { id } = added.steps.at(-1)!;
  const before = added.connections.map((one) => (one === line ? { ...line, target: id } : one));
  const output = kind === 'condition' ? CONDITION_BRANCHES[0] : undefined;
  return connectWorkflowSteps({ ...added, connections: before }, id, line.target, output);
}

/** Where a step lies in the way, it moves over together with all that lie further on, and lines still run forward. */
function makeRoom(document: WorkflowDocument, place: Position): WorkflowDocument {
  if (!document.steps.some(({ position }) => lieTogether(position, place))) return document;
  const right = document.steps.filter(({ position }) => position.x > place.x - WIDTH);
  const distance = place.x + COLUMN - Math.min(...right.map(({ position }) => position.x));
  return moveWorkflowSteps(
    document,
    new Map(right.map(({ id, position }) => [id, { ...position, x: position.x + distance }])),
  );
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
