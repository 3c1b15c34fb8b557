/*
 * Works the reference panel from a dropped or recorded clip to a saved voice, along with the form
 * that saves a voice from an earlier take. A new clip is sent to be transcribed, and the words
 * then fill a field that the user may also edit. Many tests hold that answer back with a promise,
 * so they can type or press keys while it is pending. Clip and settings live in shared stores:
 * they survive unmounting, which some tests rely on, and are reset before each test.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { GenerationProvider } from '#page/speech/generation/generation-provider.tsx';
import { ReferencePanel } from '#page/speech/reference/reference-panel.tsx';
import { useReferenceTranscript } from '#page/speech/reference/use-reference-transcript.ts';
import { SaveTakeProfile } from '#page/speech/takes/save-take-profile.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { activeAppWorkCount } from '#page/lib/backend/activities.ts';
import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { toast } from '#page/lib/toast.ts';
import { clearReference, referenceStore, setReferenceFile, useReference } from '#page/lib/voices/reference-clip.ts';
import { sanitizeInstruct } from '#shared/utils/voice-attributes.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';
import { take, voice } from '#tests/support/page/voices.ts';

beforeEach(() => {
  queryClient.clear();
  clearReference();
  patchCloneSettings({ selectedProfileId: null, refText: '', instruct: '' });
});
afterEach(() => vi.unstubAllGlobals());

/**
 * The file comes from the shared store, so a newly mounted panel finds the clip of the one before.
 * `skip` stands for an engine that will cut the clip, so that a transcript of the whole would not
 * fit.
 */
function Panel({ skip = false }) {
  // The hook runs above the providers rendered below, so it can't take anything from their
  // contexts.
  const transcription = useReferenceTranscript(useReference().file, skip);
  return (
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <GenerationProvider>
          <ReferencePanel transcription={transcription} />
        </GenerationProvider>
        <SaveTakeProfile item={take('t', { audio_path: 'aabbccdd.wav', instruct: 'whisper', seed: 7 })} />
        <Toaster />
      </KitProvider>
    </QueryClientProvider>
  );
}

/**
 * The clip is a real tone, because the panel has to be able to read it as audio. The event must
 * bubble, since React listens at the root and not on the drop zone itself.
 */
async function dropClip(name = 'interview.wav') {
  const sound = await (await fetch(toneUrl())).blob();
  const files = new DataTransfer();
  files.items.add(new File([sound], name, { type: 'audio/wav' }));
  const zone = await button(tr('clone.drop_audio')).findElement();
  zone.dispatchEvent(new DragEvent('drop', { dataTransfer: files, bubbles: true }));
  await expect.element(page.getByTitle(name)).toBeVisible();
}
/**
 * Matches parts of a name too. Once a clip is there, two buttons offer to save a voice, and
 * `first()` picks the one of the reference panel.
 */
const button = (name: string) => page.getByRole('button', { name });
/**
 * A locator is resolved when it is used, so it can be made before anything is rendered.
 */
const transcript = page.getByRole('textbox', { name: tr('clone.transcript') });
/**
 * Files are reduced to their names, so that a whole form can be compared with a plain object.
 */
const fields = async (request: Request) =>
  Object.fromEntries(
    Array.from(await request.formData(), ([key, value]) => [key, value instanceof File ? value.name : value]),
  );

test('a dropped clip is written down, then saved under a name as the voice that speaks', async () => {
  const words = Promise.withResolvers<object>();
  const saved: object[] = [];
  const ada = voice('Ada', { ref_text: 'We kept the lamp burning.' });
  // The new voice appears in the list only after it was saved, as it would with a real server.
  answerRequests({
    'GET /profiles': () => ({ body: saved.length > 0 ? [ada] : [] }),
    'POST /transcribe': async () => ({ body: await words.promise }),
    'POST /profiles': async (request) => {
      saved.push(await fields(request));
      return { body: ada };
    },
  });
  await render(<Panel />);
  await dropClip();
  await button(tr('clone.save_as_profile')).first().click();
  const name = page.getByRole('textbox', { name: tr('clone.profile_name') });
  await name.fill(' Ada ');
  // The words are still pending, and saving now would store the voice without its transcript.
  await expect.element(button(tr('referenceAsr.busy'))).toBeDisabled();
  // The spaces around the answer must not end up in the field or in the saved voice.
  words.resolve({ text: ' We kept the lamp burning. ' });
  await expect.element(transcript).toHaveValue('We kept the lamp burning.');
  const style = page.getByRole('textbox', { name: tr('clone.style') });
  const example = (await style.findElement()).getAttribute('placeholder');
  // The example shown in the field has to be a valid style itself: nothing in it is unsupported,
  // and cleaning changes no more than its case.
  expect(sanitizeInstruct(example)).toMatchObject({ instruct: example?.toLowerCase(), unsupported: [] });
  await style.fill('Warm and unhurried');

  // Here the hint has two lines, and what is wrong takes its place with one.
  await page.viewport(360, 800);
  // Measures where the save button begins. If the message were taller or shorter than the hint it
  // replaces, the button would move under the pointer.
  const height = () => button(tr('clone.save')).element().getBoundingClientRect().top;
  const before = height();
  await name.fill('');
  await button(tr('clone.save')).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('clone.profile_name_required'));
  expect(height()).toBe(before);
  // The focus goes to the field that needs correcting, and nothing has been sent.
  await expect.element(name).toHaveFocus();
  expect(saved).toEqual([]);
  await name.fill(' Ada ');
  // A double click must save once. The comparison below fails on a second entry, because arrays
  // have to match in length.
  await button(tr('clone.save')).dblClick();
  await expect.poll(() => cloneSettingsStore.getState().selectedProfileId).toBe('Ada');
  expect(saved).toMatchObject([
    {
      name: 'Ada',
      ref_audio: 'interview.wav',
      ref_text: 'We kept the lamp burning.',
      instruct: 'Warm and unhurried',
    },
  ]);
  // Once saved, the clip has become a voice, and that voice is chosen in its place.
  await expect.element(page.getByText('interview.wav')).not.toBeInTheDocument();
});

test('Enter, pressed while the clip is written down, saves as soon as that is done', async () => {
  const words = Promise.withResolvers<object>();
  const saved: object[] = [];
  answerRequests({
    'GET /profiles': { body: [] },
    'POST /transcribe': async () => ({ body: await words.promise }),
    'POST /profiles': async (request) => {
      saved.push(await fields(request));
      return { body: voice('Ada') };
    },
  });
  await render(<Panel />);
  await dropClip();
  await button(tr('clone.save_as_profile')).first().click();
  await page.getByRole('textbox', { name: tr('clone.profile_name') }).fill('Ada');
  await userEvent.keyboard('{Enter}');
  // The button says that saving will follow, so the early key press is acknowledged rather than
  // lost.
  await expect.element(button(tr('referenceAsr.then_save'))).toBeVisible();
  // From here no key is pressed and no button clicked. The answer alone must set off the saving,
  // with the words already in the form.
  words.resolve({ text: 'We kept the lamp burning.' });
  await expect.poll(() => saved).toMatchObject([{ name: 'Ada', ref_text: 'We kept the lamp burning.' }]);
});

test('what is entered to save a clip stays with it when it is trimmed, and goes with it', async () => {
  // An empty text is a successful answer without words, which the panel reports in its own way and
  // not as a failure.
  answerRequests({ 'GET /profiles': { body: [] }, 'POST /transcribe': { body: { text: '' } } });
  const { unmount } = await render(<Panel />);
  await dropClip('recording.wav');
  await expect.element(page.getByText(tr('referenceAsr.no_words'))).toBeVisible();
  await button(tr('clone.save_as_profile')).first().click();
  const name = page.getByRole('textbox', { name: tr('clone.profile_name') });
  const portrait = page.getByRole('button', { name: tr('cloneFlow.remove_photo') });
  await name.fill('Ada');
  const upload = page.getByLabelText(tr('profileIdentity.upload_image'));
  const say = vi.spyOn(toast, 'error');
  // Twenty zero bytes are no picture, whatever the type says. The image has to be decoded to find
  // that out, and the form must then show no portrait.
  await upload.upload(new File([new Uint8Array(20)], 'broken.png', { type: 'image/png' }));
  await expect.poll(() => say.mock.lastCall?.[0]).toBe(tr('profileIdentity.image_unreadable'));
  await expect.element(portrait).not.toBeInTheDocument();
  const canvas = new OffscreenCanvas(4, 4);
  // A canvas without a context can't be converted to a blob, so one is requested although nothing
  // is drawn.
  canvas.getContext('2d');
  const drawn = await canvas.convertToBlob();
  const picture = new File([drawn], 'ada.png', { type: 'image/png' });
  await upload.upload(picture);
  await expect.element(portrait).toBeVisible();
  // The name and the portrait have to survive this, so they can't be kept in the state of the
  // component.
  await unmount();

  await render(<Panel />);
  await button(tr('gallery.trim')).click();
  // Trimming replaces the file with a new one. The entries must move on to it, as it is still the
  // same recording to the user.
  await button(tr('trimmer.use_trimmed')).click();
  await button(tr('clone.save_as_profile')).first().click();
  // Leaves the form without saving. Opening it again must still show what was entered.
  await button(tr('profileIdentity.use_once')).click();
  await button(tr('clone.save_as_profile')).first().click();
  await expect.element(name).toHaveValue('Ada');
  await expect.element(portrait).toBeVisible();

  await button(tr('clone.clear')).click();
  // The new clip has the same file name as the one cleared, so entries that were tied to the name
  // would wrongly come back.
  await dropClip('recording.wav');
  await button(tr('clone.save_as_profile')).first().click();
  await expect.element(name).toHaveValue('');
  await expect.element(portrait).not.toBeInTheDocument();
});

test('a recorded clip, which is nowhere else, is deleted only after a question', async () => {
  answerRequests({ 'GET /profiles': { body: [] }, 'POST /transcribe': { body: { text: '' } } });
  await render(<Panel />);
  const sound = await (await fetch(toneUrl())).blob();
  // The `recorded` flag is what makes the panel ask before it clears the clip, as there is no file
  // on disk to choose again.
  await setReferenceFile(new File([sound], 'recording.wav', { type: 'audio/wav' }), { recorded: true });
  // The second click of a double click falls when the question is already coming up, and it must
  // not answer it.
  await button(tr('clone.clear')).dblClick();
  await button(tr('common.cancel')).click();
  // Cancelling returns the focus to the button that opened the question, and the clip is still
  // there.
  await expect.element(button(tr('clone.clear'))).toHaveFocus();
  expect(referenceStore.getState().file?.name).toBe('recording.wav');
  await button(tr('clone.clear')).click();
  await button(tr('common.delete')).click();
  // The clear button has gone with the clip, so the focus moves to the drop zone that takes its
  // place.
  await expect.element(button(tr('clone.drop_audio'))).toHaveFocus();
  expect(referenceStore.getState().file).toBeNull();
});

test('typed words are kept, and not asked for again; written ones go when the engine will cut the clip', async () => {
  // One answer for each expected transcription, settled by hand. `call` counts the requests and
  // picks the answer, so a third request would find none.
  const answers = Array.from({ length: 2 }, () => Promise.withResolvers<object>());
  let call = 0;
  answerRequests({
    'GET /profiles': { body: [] },
    'POST /transcribe': async () => ({ body: await answers[call++]!.promise }),
  });
  const { unmount } = await render(<Panel />);
  await dropClip();
  // Typed while the first transcription is still under way, so its late answer must not overwrite
  // these words.
  await transcript.fill('My own words');
  answers[0]!.resolve({ text: 'Heard words' });
  // The count returns to zero when the transcription has ended. Checking the field earlier would
  // prove nothing about the late answer.
  await expect.poll(activeAppWorkCount).toBe(0);
  await expect.element(transcript).toHaveValue('My own words');
  await unmount();
  const { rerender } = await render(<Panel />);
  await expect.element(transcript).toHaveValue('My own words');
  // The remounted panel has the same clip and must not send it again: there is still one call, and
  // no work is running.
  expect([call, activeAppWorkCount()]).toEqual([1, 0]);

  await button(tr('clone.clear')).click();
  await dropClip('other.wav');
  answers[1]!.resolve({ text: 'Heard words' });
  await expect.element(transcript).toHaveValue('Heard words');
  // These words were heard and not typed, so they may be dropped when the engine is going to cut
  // the clip they belong to.
  await rerender(<Panel skip />);
  await expect.element(transcript).toHaveValue('');
});

test('without a speech-to-text model one is offered, and nothing is downloaded unasked', async () => {
  // The size is rounded for display, from 1.497 to 1.5.
  const recommended = { repo_id: 'maker/listener', label: 'Listener', size_gb: 1.4972265625 };
  let installed = false;
  const requests = answerRequests({
    'GET /profiles': { body: [] },
    'GET /models/install/status': { body: { jobs: [] } },
    'POST /transcribe': () =>
      installed
        ? { body: { text: 'Heard at last' } }
        : { status: 409, body: { detail: { error: 'asr_model_missing', recommended } } },
  });
  await render(<Panel />);
  await dropClip();
  await expect.element(button(tr('referenceAsr.install', { label: 'Listener', size: 1.5 }))).toBeVisible();
  // The model is offered together with its size, but no request that starts a download may go out
  // before the user agrees.
  expect(requests.some((request) => request.startsWith('POST /models'))).toBe(false);
  // From now on the route answers as if the model had been installed, so trying again with the
  // same clip succeeds.
  installed = true;
  await button(tr('referenceAsr.retry')).click();
  await expect.element(transcript).toHaveValue('Heard at last');
});

test('a failure names its reason; a clip that can’t be read is refused, without another try', async () => {
  // Taken in order, one for each try. The first is recognised and gets a message of the app's own;
  // the second has no known topic, so its detail is shown as it came.
  const answers = [
    { status: 507, body: { detail: 'The disk is full', docs_topic: 'DISK_FULL' } },
    { status: 422, body: { detail: 'This is no recording.' } },
  ];
  answerRequests({ 'GET /profiles': { body: [] }, 'POST /transcribe': () => answers.shift()! });
  await render(<Panel />);
  await dropClip();
  await expect.element(page.getByText(tr('tts_errors.disk_full'))).toBeVisible();
  await button(tr('referenceAsr.retry')).click();
  await expect.element(page.getByText('This is no recording.')).toBeVisible();
  // Another try with the same file would fail in the same way, so none is offered.
  await expect.element(button(tr('referenceAsr.retry'))).not.toBeInTheDocument();
});

test('a voice made from an earlier take is described by the take, and the composer keeps its own', async () => {
  const saved: object[] = [];
  answerRequests({
    'GET /profiles': { body: [] },
    'GET /audio/aabbccdd.wav': { body: new Blob(['RIFF'], { type: 'audio/wav' }) },
    'POST /profiles': async (request) => {
      saved.push(await fields(request));
      return { body: voice('From a take') };
    },
  });
  // These values differ from those of the take, so any mix-up between the two would show in the
  // saved form.
  patchCloneSettings({ refText: 'The composer’s', instruct: 'male', selectedProfileId: 'Ben' });
  await render(<Panel />);
  // No clip was dropped, so the take's own button is the only one with this name and needs no
  // `first()`.
  await button(tr('clone.save_as_profile')).click();
  await page.getByRole('textbox', { name: tr('clone.profile_name') }).fill('From a take');
  await button(tr('clone.save')).click();
  // Compared exactly, field by field. The transcript is empty rather than the composer's, while
  // style and seed are those of the take.
  await expect
    .poll(() => saved)
    .toEqual([
      {
        name: 'From a take',
        ref_audio: 'aabbccdd.wav',
        ref_text: '',
        instruct: 'whisper',
        language: 'Auto',
        kind: 'clone',
        seed: '7',
      },
    ]);
  await expect.element(button(tr('clone.save_as_profile'))).toBeVisible();
  // Saving a voice from the composer's clip selects it, but saving one from a take leaves the
  // current choice alone.
  expect(cloneSettingsStore.getState().selectedProfileId).toBe('Ben');
});
