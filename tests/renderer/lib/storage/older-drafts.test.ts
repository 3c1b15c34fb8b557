/*
 * Writes drafts in the shape that had one fixed key for each kind, runs `moveOlderDrafts` and
 * reads them through the code that uses them today.
 */
import { expect, test } from 'vitest';
import { keepSound, type RecordingPlace } from '#page/lib/recording/kept-sound.ts';
import { readDraft, writeDraft } from '#page/lib/storage/local-store.ts';
import { moveOlderDrafts } from '#page/lib/storage/older-drafts.ts';

test('unsaved clips, changes of a voice and the recording for it outlive the update from a version that kept one of each', async () => {
  const file = new File(['sound'], 'clip.wav');
  writeDraft('clip', { file, durationSeconds: 4, refText: 'Rain again.', instruct: 'male' });
  // Has to run before the next clip is written to the same key, or the first one would be lost.
  moveOlderDrafts();
  writeDraft('clip', { id: 'mara', file, durationSeconds: 5, objectUrl: null });
  writeDraft('edited-voice', { subject: 'ada', texts: { changes: { name: 'Ada L.' } } });
  writeDraft('recorded-replacement', { subject: 'ada' });
  // As the disk lists them.
  for (const at of [0, 1, 10, 2, 3, 4, 5, 6, 7, 8, 9]) writeDraft(`recorded-replacement/${at}`, new Blob([`${at} `]));
  writeDraft('recorded-speech', { subject: '' });
  writeDraft('recorded-speech/0', new Blob(['Hello']));
  moveOlderDrafts();
  // A second run must find nothing left to do and change nothing.
  moveOlderDrafts();

  // A static import would be evaluated before any draft is written, and a store that reads its
  // state on loading would then find none.
  const { clipsAside, referenceStore } = await import('#page/lib/voices/reference-clip.ts');
  expect(referenceStore.getState()).toMatchObject({ id: 'mara', file, durationSeconds: 5 });
  expect(clipsAside()).toMatchObject([{ file, durationSeconds: 4, refText: 'Rain again.', instruct: 'male' }]);
  expect(readDraft('edited-voice/ada')).toEqual({ texts: { changes: { name: 'Ada L.' } } });
  const unfinished = (draft: RecordingPlace['draft']) => new Blob(keepSound({ draft }).takeUp()).text();
  // The pieces were listed as 0, 1, 10, 2, yet 10 has to sound last, after 9.
  expect(await unfinished('recorded-replacement/ada')).toBe('0 1 2 3 4 5 6 7 8 9 10 ');
  expect(await unfinished('recorded-speech')).toBe('Hello');
});
