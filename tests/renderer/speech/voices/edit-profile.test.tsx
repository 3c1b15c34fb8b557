/*
 * Checks the editor of a voice profile in a real browser against answers set for each request. The
 * editor is rendered with the app's own query client and toaster, so the tests see what it sends,
 * what it shows and what it changes in the clone settings. Edits and unsaved recordings outlive
 * the component, which is why some tests unmount it and render it again. Failures are followed by
 * a second try, to show that nothing was lost in between.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { EditProfile } from '#page/speech/voices/edit-profile.tsx';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { cloneSettingsStore, patchCloneSettings } from '#page/lib/clone-settings.ts';
import { replaceLongform } from '#page/lib/longform/longform-session.ts';
import { toast } from '#page/lib/toast.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { toneUrl } from '#tests/support/page/tone.ts';
import { voice } from '#tests/support/page/voices.ts';

// The client is shared by the whole page, so answers cached in one test would otherwise be used in
// the next.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const ada = voice('Ada', { ref_text: 'Old words', language: 'German' });
/**
 * Exact names keep a button from being mistaken for one whose longer name contains the same words.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByRole('textbox', { name, exact: true });

/**
 * Renders the editor with a mock for onDone, which closes nothing: after saving or cancelling, the
 * editor stays in the page until it is unmounted.
 */
async function edit(profile = ada) {
  const onDone = vi.fn();
  const { unmount } = await render(
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <EditProfile profile={profile} onDone={onDone} />
        <Toaster />
      </KitProvider>
    </QueryClientProvider>,
  );
  return { onDone, unmount };
}

test('a change that fails is kept for another try; the composer follows the voice it speaks with', async () => {
  // The composer speaks with Ada, but its language differs from hers, so that the change at the
  // end can be seen.
  patchCloneSettings({ selectedProfileId: 'Ada', refText: 'Old words', language: 'Auto' });
  const sent: object[] = [];
  answerRequests({
    'GET /profiles/Ada/usage': { body: { synth_total: 0, project_total_segments: 0, projects: [] } },
    // Somebody else has changed it meanwhile.
    'GET /profiles': { body: [{ ...ada, instruct: 'whisper' }] },
    'PUT /profiles/Ada': async (request) => {
      const details = (await request.json()) as object;
      sent.push(details);
      // The first attempt fails; the second gets back the profile with the changes in it.
      return sent.length === 1 ? { status: 500, body: { detail: 'Disk full' } } : { body: { ...ada, ...details } };
    },
  });
  const { onDone } = await edit();
  await field(tr('clone.transcript')).fill('New words');
  // What is heard and written to a file now is the voice without that.
  await expect.element(page.getByText(tr('voice_profile.unsaved_left_out')).last()).toBeVisible();
  await button(tr('clone.save')).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Disk full');
  // Being in the document is not enough: the message has to be scrolled into sight, at least nine
  // tenths of it.
  await expect.element(page.getByRole('alert')).toBeInViewport({ ratio: 0.9 });
  expect(onDone).not.toHaveBeenCalled();
  await button(tr('clone.save')).click();
  await expect.poll(() => onDone.mock.calls).toHaveLength(1);
  // "whisper" is in the answer of GET /profiles and not in the profile given to the editor. Saving
  // has to take fields that were not edited from the newest state, or it would undo the change
  // made elsewhere.
  expect(sent[1]).toEqual({ name: 'Ada', language: 'German', ref_text: 'New words', instruct: 'whisper' });
  // The language moves from Auto to German as well, though only the transcript was edited.
  expect(cloneSettingsStore.getState()).toMatchObject({ refText: 'New words', language: 'German' });
});

test('the question before a voice is deleted names the books and dubs that it speaks in', async () => {
  // Books come from the longform session in the page, dubs from the usage that the backend
  // reports. The question has to join both.
  replaceLongform('stories', { title: 'Fog', cast: [{ id: 'a', name: 'Ann', profileId: 'Ada' }] });
  const projects = [{ project_id: '3', project_name: 'Film 3', segment_count: 2 }];
  answerRequests({
    'GET /profiles/Ada/usage': { body: { synth_total: 0, project_total_segments: 2, projects } },
  });
  const { unmount } = await edit();
  // Waiting for the count makes sure that the usage has arrived before the question is opened.
  await expect.element(page.getByText(tr('voice_profile.projects_count', { count: 2 }))).toBeVisible();
  await button(tr('common.delete')).click();
  await expect.element(page.getByText(/“Ada”.*Fog.*Film 3/)).toBeVisible();
  await unmount();
  // The session is shared, so the book has to go, or Ada would still be in use for later tests.
  replaceLongform('stories', {});
});

test('another clip takes the old transcript away, and keeping the clip brings it back', async () => {
  answerRequests({});
  // The attested consent is what makes the note about replacing an attested clip appear below.
  const first = await edit({ ...ada, consent_basis: 'own_voice', consent_attested_at: 1 });
  await field(tr('clone.transcript')).fill('Edited words');
  await button(tr('clone.replace_reference')).click();
  await expect.element(page.getByText(tr('clone.replace_reference_attested'))).toBeVisible();
  const files = new DataTransfer();
  files.items.add(new File([await (await fetch(toneUrl())).blob()], 'new.wav', { type: 'audio/wav' }));
  const zone = await page.getByText(tr('clone.drop_audio')).findElement();
  // The event is sent by hand with a real file in it, and it bubbles so that a listener further up
  // also gets it.
  zone.dispatchEvent(new DragEvent('drop', { dataTransfer: files, bubbles: true }));
  await expect.element(page.getByText(tr('clone.new_reference', { name: 'new.wav' }))).toBeVisible();
  // The old transcript doesn't say what is heard in the new clip.
  await expect.element(field(tr('clone.transcript'))).toHaveValue('');

  // A look at another page changes nothing.
  await first.unmount();
  await edit();
  await expect.element(page.getByText(tr('clone.new_reference', { name: 'new.wav' }))).toBeVisible();
  await button(tr('clone.keep_reference')).click();
  // What comes back is the text as edited before the clip was replaced, not the one saved in the
  // profile.
  await expect.element(field(tr('clone.transcript'))).toHaveValue('Edited words');
  await button(tr('common.cancel')).click();
  await edit();
  // Cancelling dropped the edits, so a fresh editor starts from the profile. The cancelled one is
  // still rendered, hence the last field.
  await expect.element(field(tr('clone.transcript')).last()).toHaveValue('Old words');
});

test('a statement that could not be saved waits for another try, which goes on though the editor is left', async () => {
  // Holding back the second answer lets the test leave the editor while the request is still under
  // way.
  const saved = Promise.withResolvers<object>();
  let tries = 0;
  answerRequests({
    'POST /clean-audio': { status: 409, body: { detail: 'No denoiser' } },
    'POST /profiles/Ada/consent': async () =>
      tries++ === 0 ? { status: 500, body: { detail: 'Disk full' } } : { body: await saved.promise },
  });
  const { unmount } = await edit();
  await button(tr('voice_profile.consent_record')).click();
  const stop = page.getByRole('button', { name: tr('voice_profile.consent_stop') });
  // Waits until at least one second has been counted, so that there is something recorded to send.
  await expect.element(stop).toHaveTextContent(/[1-9] s/);
  await stop.click();
  await expect
    .element(page.getByText(tr('voice_profile.consent_failed', { message: 'Disk full' })).first())
    .toBeVisible();
  await page.getByRole('button', { name: tr('voice_profile.consent_save') }).click();
  // The request must have left before the editor is unmounted, or the test would not show that it
  // goes on.
  await expect.poll(() => tries).toBe(2);
  await unmount();
  // The spy has to be in place before the answer comes, since the message is sent only once.
  const tell = vi.spyOn(toast, 'success');
  saved.resolve({});
  await expect.poll(() => tell.mock.calls).toEqual([[tr('voice_profile.consent_saved')]]);
  await edit();
  // Once saved, no recording waits any more, so the editor offers to record a new one.
  await expect.element(button(tr('voice_profile.consent_record'))).toBeVisible();

  // Another try can't help one that the backend doesn't take.
  const refusal = { status: 422, body: { detail: 'Another person' } };
  answerRequests({ 'POST /clean-audio': { status: 409 }, 'POST /profiles/Ada/consent': refusal });
  await button(tr('voice_profile.consent_record')).click();
  await expect.element(stop).toHaveTextContent(/[1-9] s/);
  await stop.click();
  await expect.element(page.getByText(/Another person/).first()).toBeVisible();
  // After the status 500 the recording could be saved again; after a 422 it is dropped and has to
  // be made anew.
  await expect.element(button(tr('voice_profile.consent_record'))).toBeVisible();
});

test('what a section can’t do is said there, and the rest goes on', async () => {
  const stated: unknown[] = [];
  answerRequests({
    'GET /engines': {
      body: { tts: { active: 'e', backends: [{ id: 'e', available: true, supports_cloning: true }] } },
    },
    'GET /models': { body: { models: [] } },
    'POST /personas/export/Ada?include_reference=false': { status: 503, body: { detail: 'No audio' } },
    'POST /generate': { status: 500, body: { detail: 'The engine fell over', hint: 'Start it again' } },
    'POST /profiles/Ada/attestation': async (request) => {
      stated.push(await request.json());
      return stated.length === 1 ? { status: 500, body: { detail: 'Disk full' } } : { body: {} };
    },
  });
  await edit();
  await page.getByText(tr('voice_profile.persona_export')).first().click();
  await page.getByRole('checkbox').click();
  await button(tr('voice_profile.persona_export')).click();
  await expect.element(page.getByText(tr('voice_profile.persona_export_no_audio'))).toBeVisible();

  await button(tr('voice_profile.gen_preview')).click();
  // The hint of the failed answer has to reach the reader, and the button must work again
  // afterwards.
  await expect.element(page.getByText('Start it again')).toBeVisible();
  await expect.element(button(tr('voice_profile.gen_preview'))).toBeEnabled();

  await button(tr('voice_profile.attest_permission')).click();
  await expect.element(page.getByText(tr('voice_profile.consent_failed', { message: 'Disk full' }))).toBeVisible();
  await button(tr('voice_profile.attest_own_voice')).click();
  // The failed statement doesn't block the section: the second one is sent with its own basis, and
  // the first is not repeated.
  await expect.poll(() => stated).toEqual([{ basis: 'speaker_permission' }, { basis: 'own_voice' }]);
});
