/*
 * Turns stored text into a library, mending names, connections and the active id on the way, or
 * makes a fresh library with one workflow. The store uses the fresh one when parsing gives null,
 * and then keeps the raw text aside.
 */
import type * as v from 'valibot';
import { readKept, wholeOrNull } from '#shared/utils/stored.ts';
import { makeWorkflow } from './make.ts';
import { OLD_PLACEHOLDERS, repairWorkflowName } from './names.ts';
import { LIMITS, storedLibrary, type storedDocument, type WorkflowDocument, type WorkflowLibrary } from './workflow.ts';

function documentOf(
  { name, autoNamed, steps, connections, ...stored }: v.InferOutput<typeof storedDocument>,
  untitled: string,
): WorkflowDocument {
  const has = (stepId: string) => steps.some(({ id }) => id === stepId);
  // An automatic name becomes the current `untitled`, as does an empty one. A connection to a
  // missing step is dropped, since `findEntry` would refuse the whole workflow for it.
  return {
    ...stored,
    name: (!autoNamed && repairWorkflowName(name.slice(0, LIMITS.name), untitled)) || untitled,
    autoNamed: autoNamed || OLD_PLACEHOLDERS.includes(name),
    steps,
    connections: connections.filter(({ source, target }) => source !== target && has(source) && has(target)),
  };
}

/** What a stored text holds, as far as it is sound; null when that is no workflow at all. */
export function parseWorkflowLibrary(raw: string | null | undefined, untitled: string): WorkflowLibrary | null {
  const stored = readKept(wholeOrNull(storedLibrary), raw);
  const documents = (stored?.documents ?? []).map((document) => documentOf(document, untitled));
  const [first] = documents;
  if (!stored || !first) return null;
  // The stored id may name no document, so the first one steps in.
  const active = documents.find(({ id }) => id === stored.activeId) ?? first;
  return { version: 1, activeId: active.id, documents, cleanup: stored.cleanup };
}

export function freshLibrary(untitled: string): WorkflowLibrary {
  const document = makeWorkflow(untitled, true);
  return { version: 1, activeId: document.id, documents: [document] };
}
