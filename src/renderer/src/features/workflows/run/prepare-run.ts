import type { WorkflowRunPlan } from '../document/compile.ts';
import { copyRun, type WorkflowRun } from './workflow-run.ts';

/** The run to carry out: the previous one from where it stopped, or a fresh one when the plan is another. */
export function prepareRun({ signature, scripts }: WorkflowRunPlan, previous: WorkflowRun | null): WorkflowRun {
  if (previous?.version === 1 && previous.signature === signature && previous.items.length === scripts.length) {
    const run = copyRun(previous);
    for (const item of run.items) {
      if (item.state === 'done') continue;
      item.state = 'ready';
      delete item.error;
    }
    return run;
  }
  const items = scripts.map((input) => ({ ...input, state: 'ready' as const, audio: {}, texts: {} }));
  return { version: 1, signature, updatedAt: Date.now(), items };
}
