/*
 * Changes the library through `setLibrary`, which stores the result and cleans up after it. Each
 * updater hands back the very same library when it has nothing to change, since `setLibrary`
 * compares by identity and then skips the write.
 */
import { setLibrary } from './library-store.ts';
import type { WorkflowDocument } from './workflow.ts';

/** What began on a workflow changes that one, whichever is open by then. */
export const changeWorkflow = (id: string, update: (workflow: WorkflowDocument) => WorkflowDocument): void =>
  setLibrary((library) => {
    const documents = library.documents.map((document) => (document.id === id ? update(document) : document));
    // `map` always makes a new array, so the documents are compared one by one.
    const isSame = documents.every((document, index) => document === library.documents[index]);
    return isSame ? library : { ...library, documents };
  });

export const openWorkflow = (id: string): void =>
  setLibrary((library) => (library.activeId === id ? library : { ...library, activeId: id }));

/** Opens it, too. */
export const addWorkflow = (added: WorkflowDocument): void =>
  setLibrary((library) => ({ ...library, documents: [...library.documents, added], activeId: added.id }));

/** The last one stays. */
export const forgetWorkflow = (id: string): void =>
  setLibrary((library) => {
    const left = library.documents.filter((document) => document.id !== id);
    // With A, B and C, removing B opens A, even if C was open.
    return left[0] ? { ...library, documents: left, activeId: left[0].id } : library;
  });
