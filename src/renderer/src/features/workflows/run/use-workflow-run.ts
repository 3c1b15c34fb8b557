/*
 * Holds a document's run for the component that shows it: reads the stored one, carries out
 * another on `start`, and shows each state once it is stored. The controller in `work` marks a run
 * in progress; `cancel`, unmounting and quitting the app all end the run by aborting it.
 */
import { useEffect, useRef, useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { beginAppActivity, endBeforeQuit } from '#page/lib/backend/activities.ts';
import { askBeforeLeaving } from '#page/lib/pages/leaving-question.ts';
import type { WorkflowRunPlan } from '../document/compile.ts';
import { executeWorkflow } from './execute-workflow.ts';
import { readWorkflowRun, writeWorkflowRun } from './run-store.ts';
import { workflowOperations } from './workflow-operations.ts';
import { copyRun, type WorkflowRun } from './workflow-run.ts';

/** The one run that a workflow has: as it was stored, and as it goes on. It ends with the component that shows it. */
export function useWorkflowRun(documentId: string, onBusy: (busy: boolean) => void) {
  const [run, setRun] = useState<WorkflowRun | null>(null);
  const [loading, setLoading] = useState(true);
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const work = useRef<AbortController>(null);
  // False after the cleanup, so that the last checkpoint of an aborted run is still written but no
  // longer put into state.
  const shown = useRef(false);

  useEffect(() => {
    shown.current = true;
    readWorkflowRun(documentId)
      .then(setRun, (failure: unknown) => setError(describeError(failure)))
      .finally(() => setLoading(false));
    return () => {
      shown.current = false;
      work.current?.abort();
    };
  }, [documentId]);

  async function start(plan: WorkflowRunPlan, next: WorkflowRun): Promise<void> {
    // A ref changes at once, whereas `busy` changes with the next render: two quick calls would
    // both find it false.
    if (work.current) return;
    const controller = (work.current = new AbortController());
    // Handed to the quit hook and resolved in `finally`, which comes after the aborted run's last
    // checkpoint.
    const ended = Promise.withResolvers<void>();
    const endActivity = beginAppActivity('workflow');
    const letGo = askBeforeLeaving(() => tr('workflowRun.leave'));
    const stayToTheEnd = endBeforeQuit(() => {
      controller.abort();
      return ended.promise;
    });
    setBusy(true);
    onBusy(true);
    setError('');
    // A copy, because `executeWorkflow` changes `next` in place while it works.
    setRun(copyRun(next));
    const checkpoint = async (copy: WorkflowRun) => {
      await writeWorkflowRun(documentId, copy);
      if (shown.current) setRun(copy);
    };
    try {
      // A step that fails or is cancelled doesn't reject here: it is noted in its item and the run
      // is returned. A checkpoint that can't be written does reject.
      await executeWorkflow(plan, next, workflowOperations, controller.signal, checkpoint);
    } catch (failure) {
      // What the disk had no room for isn't lost yet.
      setRun(next);
      const message = describeError(failure);
      // The item that couldn't be stored says so itself.
      if (!next.items.some((item) => item.error === message)) setError(message);
    } finally {
      ended.resolve();
      stayToTheEnd();
      endActivity();
      letGo();
      work.current = null;
      setBusy(false);
      onBusy(false);
    }
  }

  return { run, loading, busy, error, setError, start, cancel: () => work.current?.abort() };
}
