/*
 * Checks the clip that serves as reference voice: taking one up, measuring it, setting it aside
 * for a saved voice and dropping it. Taking a file is asynchronous, since its length has to be
 * measured, while choosing a saved voice acts at once, so several tests start one and let the
 * other overtake it. The clip in use, the clips aside and the clone settings are shared state; the
 * tests compare them after each step to see which clip speaks and which ones wait.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { partsOfDraft, writeDraft } from '#page/lib/storage/local-store.ts';
import {
  clearReference,
  clipsAside,
  keepClipUnsaved,
  noteRefusedClip,
  referenceStore,
  removeClipAside,
  replaceBySaved,
  selectCloneProfile,
  setReferenceFile,
  takeUpClip,
  useClipsAside,
} from '#page/lib/voices/reference-clip.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

/**
 * Makes a real WAV file that can be measured. The length is also its name, so a test can tell by
 * "3.wav" which clip it has. The low sample rate keeps even the long ones small.
 */
const clipOf = async (seconds: number) => {
  const sound = await (await fetch(toneUrl({ seconds, sampleRate: 3000 }))).blob();
  return new File([sound], `${seconds}.wav`, { type: 'audio/wav' });
};

afterEach(() => vi.unstubAllGlobals());
// The clips outlive a test, so both the one in use and those aside are removed. Each test then
// starts from the saved voice "p" with texts that a new clip should replace.
beforeEach(() => {
  clearReference();
  for (const clip of clipsAside()) removeClipAside(clip);
  patchCloneSettings({ selectedProfileId: 'p', refText: 'said', instruct: 'male' });
});

// 75 seconds is the last length accepted, though already marked as too long; 76 is refused and
// still reports its duration.
test.each([
  [15, { ok: true, tooLong: false }],
  [75, { ok: true, tooLong: true }],
  [76, { ok: false, tooLong: true }],
])('a clip of %i s gives %o', async (seconds, answer) => {
  expect(await setReferenceFile(await clipOf(seconds))).toMatchObject({ ...answer, durationSeconds: seconds });
  // An accepted clip takes over from the saved voice and empties its texts, which belonged to
  // other speech. A refused one leaves the selection as it was.
  const taken = answer.ok ? { selectedProfileId: null, refText: '', instruct: '' } : { selectedProfileId: 'p' };
  expect(cloneSettingsStore.getState()).toMatchObject(taken);
  expect(referenceStore.getState().file?.name).toBe(answer.ok ? `${seconds}.wav` : undefined);
  expect(referenceStore.getState().pending).toBeUndefined();
});

test('a damaged file leaves the clip in use with its texts; a format that only the backend reads is taken', async () => {
  await setReferenceFile(await clipOf(2));
  patchCloneSettings({ refText: 'heard', instruct: 'female' });
  answerRequests({ 'POST /clean-audio': { status: 422, body: { detail: 'It is damaged.' } } });
  // These bytes are no audio the browser can decode, so the file goes to the backend for
  // conversion. Its refusal comes back as the reason in unreadable.
  const noise = new File([new Uint8Array(5000).fill(7)], 'Old tape.aiff', { type: 'audio/aiff' });
  expect(await setReferenceFile(noise)).toMatchObject({ ok: false, unreadable: 'It is damaged.' });
  expect(referenceStore.getState().file?.name).toBe('2.wav');
  expect(cloneSettingsStore.getState()).toMatchObject({ refText: 'heard', instruct: 'female' });

  answerRequests({ 'POST /clean-audio': { body: await clipOf(3) } });
  expect(await setReferenceFile(noise)).toMatchObject({ ok: true, durationSeconds: 3 });
  // The converted sound is kept under the old name with the ending of its new format.
  expect(referenceStore.getState().file?.name).toBe('Old tape.wav');
});

test('what was chosen last is the voice, however long a clip takes to measure', async () => {
  // Neither call is awaited before both have begun, so the two measurements may end in either
  // order. The later call has to win regardless.
  const first = setReferenceFile(await clipOf(2));
  const second = setReferenceFile(await clipOf(3));
  await Promise.all([first, second]);
  expect(referenceStore.getState().file?.name).toBe('3.wav');

  const late = setReferenceFile(await clipOf(4));
  selectCloneProfile({ id: 'q', ref_text: null, instruct: null });
  // The measuring itself succeeds, but a saved voice was chosen meanwhile. The clip must not take
  // its place, so the store stays empty.
  expect(await late).toMatchObject({ ok: true });
  expect(referenceStore.getState()).toEqual({ file: null, durationSeconds: null, objectUrl: null });
  expect(cloneSettingsStore.getState()).toMatchObject({ selectedProfileId: 'q', refText: '', instruct: '' });
});

test('a clip is there to go on with after saved voices have spoken, with its words, and not offered for saving anew', async () => {
  const file = await clipOf(2);
  await setReferenceFile(file);
  keepClipUnsaved();
  patchCloneSettings({ refText: 'heard', instruct: 'female' });
  // Two saved voices in a row, because the second choice must not drop the clip that the first one
  // set aside.
  for (const id of ['p', 'q']) selectCloneProfile({ id, ref_text: 'said', instruct: null });
  const { result } = await renderHook(useClipsAside);
  expect(cloneSettingsStore.getState().refText).toBe('said');

  takeUpClip(result.current[0]!);
  expect(referenceStore.getState()).toMatchObject({ file, durationSeconds: 2, once: true });
  // The clip returns with the words it had when it was put aside, not with those of the saved
  // voice in between.
  expect(cloneSettingsStore.getState()).toMatchObject({
    selectedProfileId: null,
    refText: 'heard',
    instruct: 'female',
  });
  clearReference();
  selectCloneProfile({ id: 'p', ref_text: null, instruct: null });
  // The clip was cleared first, so choosing a voice finds nothing to set aside.
  await expect.poll(() => result.current).toEqual([]);
});

test('a picked file makes room for the next unless something was entered about it; a refused one at once', async () => {
  const waiting = () => clipsAside().map(({ file }) => file.name);
  await setReferenceFile(await clipOf(2));
  // Something typed for 2.wav, stored under its id, is what keeps it. Of the clips that follow,
  // 3.wav is dropped when 4.wav makes way for 5.wav.
  writeDraft(`new-voice/${referenceStore.getState().id!}`, { texts: { name: 'Ada' } });
  for (const seconds of [3, 4, 5]) await setReferenceFile(await clipOf(seconds));
  expect(waiting().toSorted()).toEqual(['2.wav', '4.wav']);
  noteRefusedClip(referenceStore.getState().file!);
  await setReferenceFile(await clipOf(6));
  // The refused 5.wav is gone at once and has not pushed out 4.wav, which is still waiting.
  expect(waiting().toSorted()).toEqual(['2.wav', '4.wav']);

  await setReferenceFile(await clipOf(7), { recorded: true });
  noteRefusedClip(referenceStore.getState().file!);
  selectCloneProfile({ id: 'p', ref_text: null, instruct: null });
  // A recording cannot be picked again from disk, so even a refused one waits.
  expect(waiting()).toContain('7.wav');
});

test('a saved clip alone is done with, whatever came to speak while it was saved', async () => {
  const ada = { id: 'Ada', ref_text: 'said', instruct: null };
  for (const seconds of [2, 3]) await setReferenceFile(await clipOf(seconds), { recorded: true });
  // The id of 3.wav is noted before 2.wav is taken up again. Saving 3.wav then ends while another
  // clip speaks: 3.wav leaves the waiting ones, 2.wav stays in use and Ada is not selected.
  const sent = referenceStore.getState().id!;
  takeUpClip(clipsAside()[0]!);
  replaceBySaved(sent, ada);
  expect(referenceStore.getState().file?.name).toBe('2.wav');
  expect(cloneSettingsStore.getState().selectedProfileId).toBeNull();
  expect(clipsAside()).toEqual([]);

  const next = setReferenceFile(await clipOf(4), { recorded: true });
  // This time the saved clip is the one in use, so Ada takes over with her text. The clip still
  // being measured was chosen for itself and replaces her when it is ready.
  replaceBySaved(referenceStore.getState().id!, ada);
  expect(cloneSettingsStore.getState()).toMatchObject({ selectedProfileId: 'Ada', refText: 'said' });
  await next;
  expect(referenceStore.getState().file?.name).toBe('4.wav');
  expect(clipsAside()).toEqual([]);
});

test('recordings wait until they are saved or removed, whatever speaks after them; of files used once the last one does', async () => {
  const waiting = () => clipsAside().map(({ file }) => file.name);
  for (const [seconds, recorded] of [
    [2, true],
    [3, false],
    [4, false],
    [5, true],
  ] as const) {
    await setReferenceFile(await clipOf(seconds), { recorded });
    keepClipUnsaved();
  }
  // 5.wav is in use. 2.wav waits as a recording and 4.wav as the file used last, which has
  // displaced 3.wav.
  expect(waiting().toSorted()).toEqual(['2.wav', '4.wav']);
  takeUpClip(clipsAside().find(({ file }) => file.name === '2.wav')!);
  expect(waiting().toSorted()).toEqual(['4.wav', '5.wav']);
  for (const clip of clipsAside()) removeClipAside(clip);
  expect(waiting()).toEqual([]);
  expect(referenceStore.getState().file?.name).toBe('2.wav');
  // One stored clip is left, the one in use: removing a clip from those aside also removes its
  // stored part.
  expect(partsOfDraft('clip')).toHaveLength(1);
});
