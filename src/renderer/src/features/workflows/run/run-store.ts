/*
 * Keeps one run for each document: the record under the document's id, and each sound as an entry
 * of its own under document, item and step. Writing empties the `audio` of the record's items, and
 * reading fills it again from the sound entries.
 */
import { soundsOf, withStore, type SoundKey } from '../document/artifacts.ts';
import { checkRun, type WorkflowRun } from './workflow-run.ts';

/** A sound that is already stored isn't written again: it never changes until a new run begins, which has none. */
export async function writeWorkflowRun(documentId: string, run: WorkflowRun): Promise<void> {
  // Keys are enough to tell what is stored, so no sound is loaded for it.
  const stored = (await withStore('readonly', (store) => store.getAllKeys(soundsOf(documentId)))) as SoundKey[];
  const isStored = (itemId: string | number, stepId: string) =>
    stored.some((key) => key[2] === itemId && key[3] === stepId);
  const soundsIn = new Map(run.items.map(({ id, audio }) => [id, audio]));
  await withStore('readwrite', (store) => {
    // This also clears the sounds of items that the run no longer has, as their lookup gives
    // undefined.
    for (const key of stored) if (!soundsIn.get(key[2])?.[key[3]]) store.delete(key);
    for (const [itemId, sounds] of soundsIn) {
      for (const [stepId, sound] of Object.entries(sounds))
        if (!isStored(itemId, stepId)) store.put(sound, ['sound', documentId, itemId, stepId] satisfies SoundKey);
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
      // Both requests cover the same range in one transaction and answer in key order, so equal
      // indexes belong together below.
      keys = store.getAllKeys(soundsOf(documentId));
      sounds = store.getAll(soundsOf(documentId));
      return store.get(documentId);
    }),
  );
  for (const [index, key] of (keys?.result ?? []).entries()) {
    const [, , itemId, stepId] = key as SoundKey;
    const outputs = run?.items.find(({ id }) => id === itemId)?.audio;
    if (outputs) outputs[stepId] = sounds?.result[index] as Blob;
  }
  // The first check saw items without sounds; this one sees them filled in.
  return checkRun(run);
}
