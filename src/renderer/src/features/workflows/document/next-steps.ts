import { connectWorkflowSteps, removeWorkflowConnection } from './edit.ts';
import { takes } from './values.ts';
import { ENTRY_KINDS, type ConditionBranch, type WorkflowDocument, type WorkflowStep } from './workflow.ts';

/** The steps that can use what this one makes: none that begins a workflow, and none from which a way leads here. */
export function possibleNextSteps({ steps, connections }: WorkflowDocument, step: WorkflowStep): WorkflowStep[] {
  const before = new Set([step.id]);
  // What is added on the way is visited too.
  for (const id of before) for (const { source, target } of connections) if (target === id) before.add(source);
  return steps.filter(({ id, kind }) => !before.has(id) && !ENTRY_KINDS.includes(kind) && takes(kind, step.kind));
}

export const lineFrom = ({ connections }: WorkflowDocument, stepId: string, branch?: ConditionBranch) =>
  connections.find(({ source, sourceHandle }) => source === stepId && sourceHandle === branch);

/** Connects an output with a step, in place of the one that it has led to. */
export function setNextStep(
  document: WorkflowDocument,
  stepId: string,
  nextId: string,
  branch?: ConditionBranch,
): WorkflowDocument {
  const line = lineFrom(document, stepId, branch);
  if (line?.target === nextId) return document;
  const free = line ? removeWorkflowConnection(document, line.id) : document;
  return connectWorkflowSteps(free, stepId, nextId, branch);
}
