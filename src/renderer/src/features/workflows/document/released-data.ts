import type { WorkflowCleanupTask, WorkflowDocument, WorkflowLibrary } from './workflow.ts';

const mediaOf = (document: WorkflowDocument) =>
  document.steps.flatMap((step) => step.media?.map((file) => file.id) ?? []);

/** The clips and runs that nobody needs any more after an edit. Copies of a workflow share their clips. */
export function removedWorkflowData(before: WorkflowLibrary, after: WorkflowLibrary): WorkflowCleanupTask {
  const kept = new Set(after.documents.flatMap(mediaOf));
  const media = new Set(before.documents.flatMap(mediaOf).filter((id) => !kept.has(id)));
  const runs = before.documents.filter((document) => {
    const next = after.documents.find(({ id }) => id === document.id);
    if (next === document) return false;
    const held = new Set(next && mediaOf(next));
    return !next || mediaOf(document).some((id) => !held.has(id));
  });
  return { media: [...media], runs: runs.map(({ id }) => id) };
}
