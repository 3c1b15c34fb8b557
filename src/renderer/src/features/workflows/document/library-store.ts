import { createStore } from 'zustand/vanilla';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { flushLocalStore } from '#page/lib/storage/local-store.ts';
import { onStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { flushPendingWrites, queueJsonWrite } from '#page/lib/storage/page-storage.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { deleteWorkflowArtifacts } from './artifacts.ts';
import { followLanguage } from './names.ts';
import { freshLibrary, parseWorkflowLibrary } from './parse-library.ts';
import { removedWorkflowData } from './released-data.ts';
import type { WorkflowLibrary } from './workflow.ts';

export const WORKFLOW_STORAGE_KEY = 'ondrelle.workflows.v1';
export const UNREADABLE_KEY = 'ondrelle.workflows.unreadable';

interface State {
  library: WorkflowLibrary;
  /** What was found in the library's place and can't be read, such as that of a newer version. */
  unreadable: string | null;
  /** Why something that was deleted still lies on the disk; empty when all is well. */
  cleanupError: string;
}

function readLibrary(): State {
  const raw = readStored(WORKFLOW_STORAGE_KEY);
  const untitled = tr('workflows.untitled');
  const library = parseWorkflowLibrary(raw, untitled);
  return { library: library ?? freshLibrary(untitled), unreadable: library ? null : raw, cleanupError: '' };
}

export const libraryStore = createStore<State>(readLibrary);
onStorageKey(WORKFLOW_STORAGE_KEY, () => libraryStore.setState(readLibrary(), true));

function replaceLibrary(library: WorkflowLibrary): void {
  const { unreadable } = libraryStore.getState();
  // Its place is about to be taken.
  if (unreadable) writeStored(UNREADABLE_KEY, unreadable);
  libraryStore.setState({ library, unreadable: null });
  queueJsonWrite(WORKFLOW_STORAGE_KEY, () => libraryStore.getState().library);
}

let cleaning = false;

/** Deletes what the library owes, once the library itself is safe without it. */
export async function retryCleanup(): Promise<void> {
  if (cleaning) return;
  cleaning = true;
  try {
    for (;;) {
      flushPendingWrites();
      await flushLocalStore();
      const tasks = libraryStore.getState().library.cleanup ?? [];
      if (tasks.length === 0) break;
      for (const task of tasks) await deleteWorkflowArtifacts(task);
      const { library } = libraryStore.getState();
      replaceLibrary({ ...library, cleanup: library.cleanup?.filter((task) => !tasks.includes(task)) ?? [] });
    }
    libraryStore.setState({ cleanupError: '' });
  } catch (error) {
    libraryStore.setState({ cleanupError: describeError(error) });
  } finally {
    cleaning = false;
  }
}

/** Stores what `update` makes of the library, and deletes the clips and runs that it no longer needs. */
export function setLibrary(update: (library: WorkflowLibrary) => WorkflowLibrary): void {
  const { library } = libraryStore.getState();
  const next = update(library);
  if (next === library) return;
  const released = removedWorkflowData(library, next);
  const owed = released.media.length > 0 || released.runs.length > 0;
  const cleanup = [...(next.cleanup ?? []), ...(owed ? [released] : [])];
  replaceLibrary({ ...next, cleanup });
  if (cleanup.length > 0) void retryCleanup();
}

let lastUntitled = tr('workflows.untitled');

/** Names that nobody gave follow the interface's language. */
export function setUntitled(untitled: string): void {
  const previous = lastUntitled;
  lastUntitled = untitled;
  setLibrary((library) => {
    const documents = followLanguage(library.documents, untitled, previous);
    return documents === library.documents ? library : { ...library, documents };
  });
}
