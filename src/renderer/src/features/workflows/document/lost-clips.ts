import { playBackLocalStore } from '#page/lib/storage/local-store.ts';
import { flushPendingWrites } from '#page/lib/storage/page-storage.ts';
import { readStored } from '#page/lib/storage/stored-text.ts';
import { deleteWorkflowArtifacts, listWorkflowMedia } from './artifacts.ts';
import { UNREADABLE_KEY, WORKFLOW_STORAGE_KEY } from './library-store.ts';

/** Deletes the clips that no workflow names: the application ended while they were imported. */
export async function removeLostClips(): Promise<void> {
  // Listed first: a clip that is imported meanwhile is stored before its workflow names it.
  const ids = await listWorkflowMedia();
  // Whoever started without the latest work may still get it back, and its clips with it.
  await playBackLocalStore();
  flushPendingWrites();
  const library = readStored(WORKFLOW_STORAGE_KEY);
  if (!library) return;
  const named = library + (readStored(UNREADABLE_KEY) ?? '');
  await deleteWorkflowArtifacts({ media: ids.filter((id) => !named.includes(id)), runs: [] });
}

let begun = false;

/** Once for each window, before anything can be imported there. */
export function removeLostClipsOnce(): void {
  if (begun) return;
  begun = true;
  // What can't be deleted now is found again by the next window.
  removeLostClips().catch(() => undefined);
}
