import { explainingFullDisk } from '#page/lib/storage/full-disk.ts';
import { DATABASE_BLOCKED, openDatabase } from '#page/lib/storage/indexed-db.ts';
import type { WorkflowCleanupTask } from './workflow.ts';

const STORE = 'runs';
const database = explainingFullDisk(openDatabase('ondrelle.workflow-runs', [STORE]));

/** One transaction on what workflows keep beside their documents. */
export async function withStore<Result>(
  mode: 'readonly' | 'readwrite',
  action: (store: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  try {
    return await database.run(mode, (storeOf) => action(storeOf(STORE)));
  } catch (error) {
    if (error instanceof DOMException && error.message === DATABASE_BLOCKED)
      throw new Error('Workflow storage is blocked', { cause: error });
    throw error;
  }
}

const MEDIA = 'media:';
const mediaKey = (id: string) => `${MEDIA}${id}`;

/**
 * A run lies under its document's id, and each sound that it has made in an entry of its own. A run is stored after
 * every step: with its sounds, that would take longer with each clip.
 */
export type SoundKey = [mark: 'sound', documentId: string, itemId: string | number, stepId: string];
// An array comes after all texts and numbers.
export const soundsOf = (documentId: string) => IDBKeyRange.bound(['sound', documentId], ['sound', documentId, []]);

export async function saveWorkflowMedia(id: string, sound: Blob): Promise<void> {
  await withStore('readwrite', (store) => store.put(sound, mediaKey(id)));
}

/** The ids of all clips that are stored. */
export async function listWorkflowMedia(): Promise<string[]> {
  const keys = await withStore('readonly', (store) => store.getAllKeys(IDBKeyRange.bound(MEDIA, `${MEDIA}\uffff`)));
  return keys.map((key) => (key as string).slice(MEDIA.length));
}

export async function loadWorkflowMedia(id: string): Promise<Blob> {
  const sound = await withStore<unknown>('readonly', (store) => store.get(mediaKey(id)));
  if (!(sound instanceof Blob) || sound.size === 0) throw new Error('workflowRun.invalid_media');
  return sound;
}

export async function deleteWorkflowArtifacts({ media, runs }: WorkflowCleanupTask): Promise<void> {
  const keys = [...media.map(mediaKey), ...runs, ...runs.map(soundsOf)];
  if (keys.length > 0) await withStore('readwrite', (store) => keys.map((key) => store.delete(key)).at(-1)!);
}

export const deleteWorkflowRun = (documentId: string): Promise<void> =>
  deleteWorkflowArtifacts({ media: [], runs: [documentId] });
