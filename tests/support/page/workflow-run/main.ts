/*
 * Gives the window a function that runs a whole workflow with made-up speech and measures how long
 * storing the run takes. The workflow is compiled, prepared and executed by the application's own
 * code; only `speak` is replaced, and the last callback does the storing and the timing.
 */
import { compileWorkflow } from '#page/features/workflows/document/compile.ts';
import { makeSpeechWorkflow } from '#page/features/workflows/document/make.ts';
import { executeWorkflow } from '#page/features/workflows/run/execute-workflow.ts';
import { prepareRun } from '#page/features/workflows/run/prepare-run.ts';
import { writeWorkflowRun } from '#page/features/workflows/run/run-store.ts';
import { workflowOperations } from '#page/features/workflows/run/workflow-operations.ts';

/**
 * Bytes for a second of sound; a clip has 20 times as many, 960,000.
 */
const SECOND = 48_000;

declare global {
  interface Window {
    /** Makes so many clips of 20 seconds, and gives the milliseconds that storing took for each of them. */
    storeClips: (count: number) => Promise<number[]>;
  }
}

window.storeClips = async (count) => {
  const workflow = makeSpeechWorkflow('Announcements', Array(count).fill('Mind the gap.').join('\n---\n'));
  workflow.steps[1]!.voiceId = 'mara';
  const plan = compileWorkflow(workflow);
  // The random second makes each clip differ from the others. Its 48,000 bytes stay below the
  // 65,536 that `getRandomValues` fills in one call.
  const speak = () =>
    Promise.resolve(new Blob([crypto.getRandomValues(new Uint8Array(SECOND)), new Uint8Array(19 * SECOND)]));
  const taken: number[] = Array(count).fill(0);
  await executeWorkflow(
    plan,
    prepareRun(plan, null),
    { ...workflowOperations, speak },
    new AbortController().signal,
    async (run) => {
      // The number of finished clips tells which clip a write is charged to: with none finished it
      // is the first, at index 0. Several writes may add up there. Once all are finished the index
      // would be `count`, so those writes aren't counted.
      const clip = run.items.filter(({ state }) => state === 'done').length;
      const start = performance.now();
      await writeWorkflowRun(workflow.id, run);
      if (clip < count) taken[clip]! += performance.now() - start;
    },
  );
  return taken;
};
