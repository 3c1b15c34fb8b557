import type { WorkflowInput, WorkflowRunPlan } from '../document/compile.ts';
import { copyRun, type WorkflowRun, type WorkflowRunItem } from './workflow-run.ts';

const isSame = (one: WorkflowInput, other: WorkflowInput) => one.sourceId === other.sourceId && one.text === other.text;

/** The run of a plan. Each input brings along what the same steps have made of it before. */
export function runOf({ signature, scripts }: WorkflowRunPlan, previous: WorkflowRun | null): WorkflowRun {
  const before = previous?.signature === signature ? copyRun(previous).items : [];
  const items = scripts.map((input): WorkflowRunItem => {
    const known = before.find((item) => isSame(item, input));
    if (!known) return { ...input, id: crypto.randomUUID(), state: 'ready', audio: {}, texts: {} };
    before.splice(before.indexOf(known), 1);
    return { ...known, ...input };
  });
  return { version: 1, signature, updatedAt: previous?.updatedAt ?? Date.now(), items };
}

/** What is finished in one run and has no place in the next. */
export const resultsLost = (previous: WorkflowRun, next: WorkflowRun): WorkflowRunItem[] =>
  previous.items.filter(({ id, state }) => state === 'done' && !next.items.some((item) => item.id === id));

/** The run to carry out: all that isn't finished begins or goes on. */
export function prepareRun(plan: WorkflowRunPlan, previous: WorkflowRun | null): WorkflowRun {
  const run = runOf(plan, previous);
  for (const item of run.items) {
    if (item.state === 'done') continue;
    item.state = 'ready';
    delete item.error;
  }
  return run;
}
