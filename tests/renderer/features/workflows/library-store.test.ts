/*
 * Checks how the stored library and the clips beside it stay in step: text of a newer version is
 * preserved, and clips go when no workflow needs them. `find` plants a text under the library's
 * key and `stored` reads it back, while `add` and `remove` go through `setLibrary`. Writes are
 * deferred, so both `find` and `stored` flush pending ones first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import {
  listWorkflowMedia,
  loadWorkflowMedia,
  saveWorkflowMedia,
  withStore,
} from '#page/features/workflows/document/artifacts.ts';
import {
  libraryStore,
  retryCleanup,
  setLibrary,
  WORKFLOW_STORAGE_KEY,
} from '#page/features/workflows/document/library-store.ts';
import { removeLostClips } from '#page/features/workflows/document/lost-clips.ts';
import { makeProcessingWorkflow } from '#page/features/workflows/document/make.ts';
import type { WorkflowDocument } from '#page/features/workflows/document/workflow.ts';
import { localStore } from '#page/lib/storage/local-store.ts';
import { notifyStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { flushPendingWrites, startPersistence } from '#page/lib/storage/page-storage.ts';

startPersistence('main');

function find(text: string): void {
  // A write still pending from before would otherwise land on top of the planted text.
  flushPendingWrites();
  localStore.setItem(WORKFLOW_STORAGE_KEY, text);
  notifyStorageKey(WORKFLOW_STORAGE_KEY);
}
const stored = () => {
  flushPendingWrites();
  return localStore.getItem(WORKFLOW_STORAGE_KEY);
};
const library = () => libraryStore.getState().library;
const add = (document: WorkflowDocument) => setLibrary((now) => ({ ...now, documents: [...now.documents, document] }));
const remove = (id: string) =>
  setLibrary((now) => ({ ...now, documents: now.documents.filter((document) => document.id !== id) }));

beforeEach(() => find(''));

test('workflows of a newer version are put aside before anything takes their place', () => {
  const newer = '{"version":2,"workflows":[]}';
  find(newer);
  expect(library().documents).toHaveLength(1);
  expect(stored()).toBe(newer);
  // Two changes, because the second one must not replace the copy put aside with the library that
  // the first has written.
  add(makeProcessingWorkflow('Talks', ['audio']));
  add(makeProcessingWorkflow('More', ['audio']));
  expect(stored()).toContain('Talks');
  expect(localStore.getItem('ondrelle.workflows.unreadable')).toBe(newer);
});

test('a deleted workflow takes its clips along, if not at once then later', async () => {
  const document = makeProcessingWorkflow('Talks', ['audio']);
  document.steps[0]!.media = [{ id: 'clip', name: 'a.wav', type: '', size: 5 }];
  await saveWorkflowMedia('clip', new Blob(['sound']));
  add(document);

  // Makes the browser's own deletion fail, so the clip stays and what remains to be deleted has to
  // be noted in the stored library.
  const full = vi.spyOn(IDBObjectStore.prototype, 'delete').mockImplementation(() => {
    throw new Error('The disk is full');
  });
  remove(document.id);
  // The deletion goes on after `remove` has returned, hence the polling.
  await expect.poll(() => libraryStore.getState().cleanupError).toBe('The disk is full');
  expect(JSON.parse(stored()!)).toMatchObject({ cleanup: [{ media: ['clip'], runs: [document.id] }] });
  full.mockRestore();

  await retryCleanup();
  expect(libraryStore.getState()).toMatchObject({ cleanupError: '', library: { cleanup: [] } });
  await expect(loadWorkflowMedia('clip')).rejects.toThrow();
  // Counts the whole store, so a leftover run would show up as well as the clip.
  expect(await withStore('readonly', (store) => store.count())).toBe(0);
});

test('clips whose import was cut off are deleted, those of a newer version’s workflows are not', async () => {
  find('{"version":2,"workflows":[{"clips":["newer"]}]}');
  const document = makeProcessingWorkflow('Talks', ['audio']);
  document.steps[0]!.media = [{ id: 'named', name: 'a.wav', type: '', size: 5 }];
  add(document);
  // `named` belongs to a workflow of the library, `newer` is mentioned just in the text put aside,
  // `lost` nowhere.
  for (const id of ['newer', 'named', 'lost']) await saveWorkflowMedia(id, new Blob(['sound']));
  await removeLostClips();
  expect((await listWorkflowMedia()).toSorted()).toEqual(['named', 'newer']);
});
