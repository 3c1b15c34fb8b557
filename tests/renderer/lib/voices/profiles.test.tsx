/*
 * Checks the requests for saved voices and how their answers reach the shared query cache, the
 * design draft and the clone settings. Each test sets the backend's answers, calls a request or
 * hook, and then reads the cache or the recorded form data. The query client is one for the whole
 * file and is emptied before each test, so a list left by one test cannot answer for the next.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { tr } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cloneSettingsStore, setCloneSetting } from '#page/lib/clone-settings.ts';
import { fetchModelCatalogue } from '#page/lib/models/catalogue.ts';
import { readDesignDraft, writeDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { createCloneProfile, listProfiles, replaceProfileAudio } from '#page/lib/voices/profile-requests.ts';
import { addCloneProfile, removeProfile, useProfiles } from '#page/lib/voices/profiles.ts';
import { sanitizeInstruct } from '#shared/utils/voice-attributes.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * Rendered hooks get the same client that the tests fill and read directly; with one of their own
 * the two would never meet.
 */
const within = {
  wrapper: ({ children }: { children: React.ReactNode }) => (
    <QueryClientProvider client={queryClient}>{children}</QueryClientProvider>
  ),
};
const profile = (id: string, name = id) => ({ id, name }) as VoiceProfile;
/**
 * Reads the cached list without a request; undefined means that no list is cached.
 */
const listed = () => queryClient.getQueryData<VoiceProfile[]>(queryKeys.profiles)?.map(({ name }) => name);

test('a description is reduced to what the engine understands', () => {
  // The full-width comma separates too, and the empty part between two commas is skipped. The
  // first value of a category wins: Female is a duplicate after Male, and the dialect conflicts
  // with the accent. Accepted parts are put in lower case, rejected ones stay as written.
  expect(sanitizeInstruct('Male, british accent\uff0c四川话, calm, Female,, low pitch')).toEqual({
    instruct: 'male, british accent, low pitch',
    unsupported: ['calm'],
    duplicates: ['Female'],
    conflicts: ['四川话'],
  });
});

test('a recording goes out with everything the backend needs', async () => {
  const forms: [string, unknown][][] = [];
  const note = async (request: Request) => {
    const form = await request.formData();
    // Files are reduced to their names, so the forms compare as plain pairs, including the order
    // of the fields.
    forms.push(Array.from(form, ([key, value]) => [key, value instanceof File ? value.name : value]));
    return { body: profile('a b') };
  };
  answerRequests({ 'POST /profiles': note, 'PUT /profiles/a%20b/audio': note });
  const refAudio = new Blob(['sound']);
  // A seed of 0 is a real seed and has to be sent; a plain test for truth would lose it. The
  // instruct goes out as written, with "Warm" still in it.
  await createCloneProfile({ name: 'Ada', refAudio, seed: 0, instruct: 'Warm, whisper' });
  // The space in the id has to arrive encoded, or the answer prepared for a%20b would not be met.
  await replaceProfileAudio('a b', { refAudio, fields: { name: 'Ada' } });
  expect(forms).toEqual([
    [
      ['name', 'Ada'],
      ['ref_audio', 'profile.wav'],
      ['ref_text', ''],
      ['instruct', 'Warm, whisper'],
      ['language', 'Auto'],
      ['kind', 'clone'],
      ['seed', '0'],
    ],
    [
      ['ref_audio', 'reference.wav'],
      ['ref_text', ''],
      ['name', 'Ada'],
    ],
  ]);
});

test('a created voice is listed first, and once', async () => {
  // The cached "a" has the id that the answer brings back, so it must be replaced and not listed
  // twice, and the new entry moves ahead of "b".
  queryClient.setQueryData(queryKeys.profiles, [profile('b'), profile('a', 'old')]);
  answerRequests({ 'POST /profiles': { body: profile('a', 'new') } });
  await addCloneProfile({ name: 'new', refAudio: new Blob() });
  expect(listed()).toEqual(['new', 'b']);
});

// All three come with a successful status. Without a check of the body they would end up in the
// list as voices.
test.each([{ ok: true }, '<h1>Sign in</h1>', null])('%j is no saved voice', async (body) => {
  queryClient.setQueryData(queryKeys.profiles, [profile('b')]);
  answerRequests({ 'POST /profiles': { body } });
  await expect(addCloneProfile({ name: 'new', refAudio: new Blob() })).rejects.toThrow(
    tr('tts_errors.unusable_answer'),
  );
  expect(listed()).toEqual(['b']);
});

test('entries that are none are left out of a list, and a list without any other is a failure', async () => {
  const read = (body: object | null) => {
    // Both lists get the same body, so the loop below can hold the model catalogue to the same
    // rule.
    answerRequests({ 'GET /profiles': { body }, 'GET /models': { body } });
    return listProfiles();
  };
  expect(await read([null, 7, profile('a'), { id: null, name: null }])).toEqual([profile('a')]);
  // An empty list is a valid answer. One that has entries but no usable one, like [null, {}], is a
  // failure, so that rubbish does not pass for "no voices".
  expect(await read([])).toEqual([]);
  for (const rubbish of [null, { detail: 7 }, [null, {}]]) {
    await expect(read(rubbish)).rejects.toThrow(tr('tts_errors.unusable_answer'));
    await expect(fetchModelCatalogue()).rejects.toThrow(tr('tts_errors.unusable_answer'));
  }
});

test('a list that failed says so, although what stands in its place reads it too', async () => {
  const made = answerRequests({ 'GET /profiles': { status: 503, body: { detail: 'Closed' } } });
  // Reason mounts once the query has failed and reads the same query. Were that to fetch again,
  // the error would give way to loading and List would take Reason away. The single request
  // counted at the end shows that it does not.
  const Reason = () => <p>{useProfiles().error?.message}</p>;
  const List = () => (useProfiles().isError ? <Reason /> : <p>Loading</p>);
  const { getByText } = await render(<List />, within);
  await expect.element(getByText('Closed')).toBeVisible();
  expect(made).toHaveLength(1);
});

test('a voice that went although its deletion failed is forgotten, one that stayed is not', async () => {
  const left = [profile('stays')];
  // Both deletions answer 500. What decides is the list read afterwards, which still has "stays"
  // and lacks "gone".
  answerRequests({
    'DELETE /profiles/gone': { status: 500, body: { detail: 'Too late' } },
    'DELETE /profiles/stays': { status: 500, body: { detail: 'No' } },
    'GET /profiles': () => ({ body: left }),
  });
  writeDesignDraft({ ...readDesignDraft(), text: 'Hi', profileId: 'gone' });
  setCloneSetting('selectedProfileId', 'stays');
  await expect(removeProfile('stays')).rejects.toThrow('No');
  await expect(removeProfile('gone')).rejects.toThrow('Too late');
  // Polled, so that the test does not rely on the draft being updated by the time the rejection
  // arrives. The text is kept; just the link to the lost voice goes.
  await expect.poll(readDesignDraft).toMatchObject({ text: 'Hi', profileId: null });
  expect(listed()).toEqual(['stays']);
  expect(cloneSettingsStore.getState().selectedProfileId).toBe('stays');
});
