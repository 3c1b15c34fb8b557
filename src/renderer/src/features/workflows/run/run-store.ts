import { tr } from '#page/i18n/index.ts';
import { DATABASE_BLOCKED, openDatabase } from '#page/lib/storage/indexed-db.ts';
import type { WorkflowCleanupTask } from '../document/workflow.ts';
import { checkRun, type WorkflowRun } from './workflow-run.ts';

const STORE = 'runs';
const database = openDatabase('ondrelle.workflow-runs', [STORE]);

/** On a full disk the browser fails in many ways, and may end the transaction or close the database by itself. */
const isDiskFull = ({ name, message }: DOMException, mode: IDBTransactionMode) =>
  name === 'QuotaExceededError' ||
  (mode === 'readwrite' && (name === 'AbortError' || name === 'InvalidStateError' || /\bIO ?error\b/i.test(message)));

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
    if (error instanceof DOMException && isDiskFull(error, mode))
      throw new Error(tr('tts_errors.disk_full'), { cause: error });
    throw error;
  }
}

const MEDIA = 'media:';
const mediaKey = (id: string) => `${MEDIA}${id}`;

/**
 * A run lies under its document's id, and each sound that it has made in an entry of its own. A run is stored after
 * every step: with its sounds, that would take longer with each clip.
 */
type SoundKey = [mark: 'sound', documentId: string, item: number, stepId: string];
// An array comes after all texts and numbers.
const soundsOf = (documentId: string) => IDBKeyRange.bound(['sound', documentId], ['sound', documentId, []]);

/** A sound that is already stored isn't written again: it never changes until a new run begins, which has none. */
export async function writeWorkflowRun(documentId: string, run: WorkflowRun): Promise<void> {
  const stored = (await withStore('readonly', (store) => store.getAllKeys(soundsOf(documentId)))) as SoundKey[];
  const isStored = (item: number, stepId: string) => stored.some((key) => key[2] === item && key[3] === stepId);
  await withStore('readwrite', (store) => {
    for (const key of stored) if (!run.items[key[2]]?.audio[key[3]]) store.delete(key);
    for (const [index, { audio }] of run.items.entries()) {
      for (const [stepId, sound] of Object.entries(audio))
        if (!isStored(index, stepId)) store.put(sound, ['sound', documentId, index, stepId] satisfies SoundKey);
    }
    return store.put({ ...run, items: run.items.map((item) => ({ ...item, audio: {} })) }, documentId);
  });
}

/** Null when there is none, or none that can be used. */
export async function readWorkflowRun(documentId: string): Promise<WorkflowRun | null> {
  let keys: IDBRequest<IDBValidKey[]> | undefined;
  let sounds: IDBRequest<unknown[]> | undefined;
  const run = checkRun(
    await withStore<unknown>('readonly', (store) => {
      keys = store.getAllKeys(soundsOf(documentId));
      sounds = store.getAll(soundsOf(documentId));
      return store.get(documentId);
    }),
  );
  for (const [index, key] of (keys?.result ?? []).entries()) {
    const [, , item, stepId] = key as SoundKey;
    const outputs = run?.items[item]?.audio;
    if (outputs) outputs[stepId] = sounds?.result[index] as Blob;
  }
  return checkRun(run);
}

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
