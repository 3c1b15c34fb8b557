import type { WorkflowCleanupTask, WorkflowDocument, WorkflowLibrary } from './workflow.ts';

const mediaOf = (documents: readonly WorkflowDocument[]) =>
  documents.flatMap(({ steps }) => steps).flatMap(({ media = [] }) => media.map(({ id }) => id));

/** The clips and runs that nobody needs any more after an edit. Copies of a workflow share their clips. */
export function removedWorkflowData(before: WorkflowLibrary, after: WorkflowLibrary): WorkflowCleanupTask {
  const kept = new Set(mediaOf(after.documents));
  const left = new Set(after.documents.map(({ id }) => id));
  return {
    media: [...new Set(mediaOf(before.documents))].filter((id) => !kept.has(id)),
    runs: before.documents.map(({ id }) => id).filter((id) => !left.has(id)),
  };
}
