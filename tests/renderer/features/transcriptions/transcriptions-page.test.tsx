/*
 * Takes the transcriptions page through its history, file uploads, recordings, model download and
 * live dictation inside the studio. Tests seed the history in local storage, answer the backend by
 * route and then compare the page with what `loadTranscriptions` reads back. For dictation the
 * test plays the backend by hand: it tells the newest stenographer what was understood and checks
 * what that one heard. Local storage, the query cache, the waiting recordings and the clone
 * settings live outside the page, so the order of steps matters and some tests tidy up after
 * themselves.
 */
import { Activity, useState } from 'react';
import { type Locator, page, userEvent } from 'vitest/browser';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { TranscriptionsPage } from '#page/features/transcriptions/transcriptions-page.tsx';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { addTranscription, loadTranscriptions } from '#page/lib/dictation/transcription-history.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { waitingSpeech } from '#page/lib/recording/waiting-sounds.ts';
import { noAnswer } from '#tests/support/page/dub-backend.ts';
import { answerDictation, newestStenographer, Stenographer, untilHeard } from '#tests/support/page/dictation.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

const entry = (id: number, text: string, more: object = {}) => ({
  id,
  text,
  language: 'en',
  duration_s: 6,
  segments: [],
  timestamp: '2026-12-31T09:42:00.000Z',
  ...more,
});
const harbour = entry(3, 'The flags on the breakwater.', {
  segments: [{ start: 0, end: 5.4, text: 'The flags on the breakwater.', speaker: 'Speaker 1' }],
});
/**
 * Where there is a refined text the page shows it first, and the raw one only on request.
 */
const call = entry(2, 'um move the call', { refined_text: 'Move the call.' });
const table = entry(1, 'Une table est réservée.', { language: 'fr' });

/**
 * Sizes are in units of 1024 MB, so 0.5 reads as 512.0 MB on the page.
 */
const tiny = { id: 'tiny', repo_id: 'hub/tiny', label: 'Tiny', tag: 'offline', size_gb: 0.5, recommended: true };
const live = { id: 'live', repo_id: 'hub/live', label: 'Live', tag: 'streaming', size_gb: 1.2 };
/**
 * Tests spread these first, so that a route of their own with the same key wins.
 */
const answers = {
  'GET /dictation/readiness': { body: { ready: true } },
  'GET /dictation/models': { body: { engine_available: true, models: [tiny, live] } },
};

const open = (more: Record<string, () => string> = {}) =>
  showStudio({ pages: { '/transcriptions': TranscriptionsPage, '/clone': () => 'Cloning', ...more } });
/**
 * Called without entries it writes an empty list, which clears whatever an earlier test left
 * behind.
 */
const store = (...entries: object[]) => localStorage.setItem('kstr_transcriptions', JSON.stringify(entries));
const history = page.getByRole('complementary', { name: 'History' });
const shown = page.getByRole('article');
const file = new File(['sound'], 'interview.mp3', { type: 'audio/mpeg' });
/**
 * Looked up on each call, so that it finds the input of the page that is mounted now.
 */
const chooser = () => document.querySelector<HTMLInputElement>('main input[type=file]')!;

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

test('the history is searched, shown, handed on and deleted', async () => {
  // The list is stored newest first, and the page opens on its first entry.
  store(harbour, call, table);
  answerRequests(answers);
  await open();
  await expect.element(shown).toHaveTextContent('The flags on the breakwater.');
  await shown.getByRole('button', { name: 'Lines with times' }).click();
  // Speaker and time are separate elements whose texts join without a space: 'Speaker 1' and
  // '0.0s'.
  await expect.element(shown).toHaveTextContent('Speaker 10.0s – 5.4s');

  const search = history.getByRole('searchbox');
  // The search ignores case, and below it ignores accents too: 'reservee' finds 'réservée'.
  await search.fill('MOVE THE');
  await expect.element(shown).toHaveTextContent('Move the call.');
  await shown.getByRole('button', { name: 'As it was said' }).click();
  await expect.element(shown).toHaveTextContent('um move the call');
  await search.fill('reservee');
  await expect.element(shown).toHaveTextContent('Une table');
  await search.fill('nothing like it');
  await expect.element(page.getByText('No transcription matches')).toBeVisible();
  await search.fill('');
  await expect.element(shown).toHaveTextContent('The flags');

  await history.getByRole('button', { name: /^Move the call/ }).click();
  // The second click of a double click must not confirm the question that the first one opens, so
  // all three entries are still there.
  await shown.getByRole('button', { name: 'Delete' }).dblClick();
  expect(loadTranscriptions()).toHaveLength(3);
  await shown
    .getByRole('group', { name: /^Delete this/ })
    .getByRole('button', { name: 'Delete' })
    .click();
  // The newest one shows next, not the neighbour.
  await expect.element(shown).toHaveTextContent('The flags');
  expect(loadTranscriptions().map(({ id }) => id)).toEqual([3, 1]);
  // The button that was pressed is gone with its entry, so the focus has to be put somewhere
  // useful.
  await expect.element(shown.getByRole('button', { name: 'Copy' })).toHaveFocus();

  // As above, a double click gets no further than the question, and Cancel leaves both entries.
  await history.getByRole('button', { name: 'Delete all' }).dblClick();
  await history.getByRole('button', { name: 'Cancel' }).click();
  expect(loadTranscriptions()).toHaveLength(2);

  const row = history.getByRole('button', { name: /^Une table/ });
  await row.click();
  // Added past the page, as another window would do it. The new row has to appear without taking
  // the choice or the focus from the row in use.
  addTranscription({ text: 'Dictated into another program.' });
  await expect.element(history.getByRole('button', { name: /^Dictated/ })).toBeVisible();
  await expect.element(row).toHaveFocus();
  await shown.getByRole('button', { name: 'Use as script' }).click();
  await expect.element(page.getByText('Cloning')).toBeVisible();
  // The entry holds the code 'fr', while the clone settings take the name 'French'.
  expect(cloneSettingsStore.getState()).toMatchObject({ text: 'Une table est réservée.', language: 'French' });
});

test('a file that failed or was cancelled is tried again, also in the other mode, and its text comes before the eyes', async () => {
  store(harbour);
  // Holds the mode of each request, and its length picks the answer: the first fails, the second
  // is left open so that it can be cancelled, the third brings the text.
  const modes: unknown[] = [];
  answerRequests({
    ...answers,
    'POST /transcribe': async (request) => {
      modes.push((await request.formData()).get('mode'));
      if (modes.length === 1) return { status: 500, body: { detail: 'Out of memory' } };
      return modes.length === 2 ? noAnswer(request) : { body: { text: 'Good night.' } };
    },
  });
  await open();
  // The filter is set on purpose: 'Good night.' does not match 'flags' and has to be shown all the
  // same.
  await history.getByRole('searchbox').fill('flags');
  await userEvent.upload(chooser(), file);
  const failure = page.getByRole('alert');
  await expect.element(failure).toHaveTextContent('The transcription failed');
  // The button offers the other mode and hands the focus to the switch that it turned on. The
  // retry then goes out as 'accurate'.
  await page.getByRole('button', { name: 'Tell speakers apart' }).click();
  await expect.element(page.getByRole('switch', { name: 'Tell speakers apart' })).toHaveFocus();
  await expect.element(page.getByRole('switch')).toBeChecked();
  await failure.getByRole('button', { name: 'Retry' }).click();
  // Cancelling earlier could come before the request is counted, and the next one would then get
  // the wrong answer.
  await expect.poll(() => modes).toHaveLength(2);
  await page.getByRole('button', { name: 'Cancel' }).click();
  // In so small a window the new text has to be brought into view. A ratio of 1 asks for the whole
  // button, not just an edge of it.
  await page.viewport(680, 425);
  await page.getByRole('button', { name: 'Transcribe again' }).click();
  await expect.element(shown).toHaveTextContent('Good night.');
  await expect.element(shown.getByRole('button', { name: 'Use as script' })).toBeInViewport({ ratio: 1 });
  // The recording stands by its own words alone.
  const recording = page.getByRole('region', { name: 'interview.mp3' });
  await expect.element(recording).toBeVisible();
  await history.getByRole('button', { name: /^The flags/ }).click();
  await expect.element(recording).not.toBeInTheDocument();
  await history.getByRole('searchbox').fill('nothing like it');
  await expect.element(page.getByText('No transcription matches')).toBeVisible();
  // Read at once, without waiting, because the message above already shows that the search has
  // settled.
  expect(recording.elements()).toHaveLength(0);
  expect(modes).toEqual(['fast', 'accurate', 'accurate']);
  // Leaves the mode at Fast, where it stood when this test began.
  await page.getByRole('radio', { name: 'Fast' }).click();
});

test('of many recordings that wait for their text only the newest takes room, until somebody wants the others', async () => {
  store(harbour);
  answerRequests(answers);
  // The times 1, 2 and 3 make recording-3 the newest.
  const recordings = [1, 2, 3].map((at) => new File(['sound'], `recording-${at}.webm`, { lastModified: at }));
  for (const recording of recordings) waitingSpeech.keep(recording);
  await open();
  const waiting = page.getByRole('region', { name: /^recording-/ });
  // A locator that matches several elements fails here, so this also shows that only one recording
  // is open.
  await expect.element(waiting).toHaveTextContent('recording-3');
  await page.getByRole('button', { name: '2 more recordings' }).click();
  await expect.poll(() => waiting.elements()).toHaveLength(3);
  // The store of waiting recordings outlives the page, so they are let go for the tests that
  // follow.
  for (const recording of recordings) waitingSpeech.letGo(recording);
});

test('where words come as a draft, the page says so and leads to the models, and the text stays marked', async () => {
  store();
  // Both variables are read anew at each request, so changing them later changes what the backend
  // says from then on.
  let rough = true;
  let answer: object = { text: 'the flags' };
  answerRequests({
    ...answers,
    'GET /dictation/readiness': () => ({ body: { ready: true, rough } }),
    'POST /transcribe': () => ({ body: { ...answer, rough } }),
    'GET /models': {
      body: { models: [{ repo_id: 'hub/base', label: 'Base', role: 'asr', curated: true, size_gb: 0.15 }] },
    },
  });
  await open({ '/settings/models/asr': () => 'Models' });
  // 0.15 * 1024 gives the 153.6 MB.
  await expect.element(page.getByText('a rough draft')).toHaveTextContent('Recommended · Base · 153.6 MB');
  await userEvent.upload(chooser(), file);
  await expect.element(shown).toHaveTextContent('Rough draft');
  const recording = page.getByRole('region', { name: 'interview.mp3' });
  await expect.element(recording).toBeVisible();
  // While the model is still the rough one, another run would only bring another draft, so none is
  // offered.
  await expect.element(page.getByRole('button', { name: 'Transcribe again' })).not.toBeInTheDocument();
  rough = false;
  // The page knows the new readiness only once its cached answers are fetched again.
  await queryClient.invalidateQueries();
  await expect.element(page.getByText('a rough draft')).not.toBeInTheDocument();
  // The mark belongs to the text and not to the model in use, so it stays until the recording is
  // transcribed again.
  await expect.element(shown).toHaveTextContent('Rough draft');

  await recording.getByRole('button', { name: 'Transcribe again' }).click();
  await expect.element(shown).not.toHaveTextContent('Rough draft');
  await expect.element(recording).toBeVisible();

  // Another recording never stands below these words.
  answer = { text: '', model_silent: true };
  await userEvent.upload(chooser(), new File(['other'], 'rain.mp3', { type: 'audio/mpeg' }));
  await expect.element(page.getByText('No words were understood')).toBeVisible();
  await expect.element(shown).toHaveTextContent('the flags');
  // The name matches as a part, so '.mp3' covers both interview.mp3 and rain.mp3.
  await expect.element(page.getByRole('region', { name: '.mp3' })).not.toBeInTheDocument();
});

test('without a model the page offers one, and downloads it in place', async () => {
  store();
  // Set by the install route and read by the three routes that report on models, so they all
  // change their answer together.
  let installed = false;
  const chosen: unknown[] = [];
  // The list of jobs stays empty, so the page has to learn that the model is there from the other
  // routes.
  const jobs = { body: { jobs: [] as object[] } };
  const requests = answerRequests({
    'GET /dictation/readiness': () => ({ body: { ready: installed } }),
    'GET /dictation/models': () => ({ body: { engine_available: true, models: [{ ...tiny, installed }, live] } }),
    'GET /dictation/prefs': { body: { enabled: false, model_id: 'small', mode: 'toggle' } },
    'POST /dictation/prefs': async (request) => {
      chosen.push(await request.json());
      return { body: {} };
    },
    'POST /models/install': () => {
      installed = true;
      return { body: {} };
    },
    'GET /models/install/status': jobs,
    'GET /models': () => ({ body: { models: [{ repo_id: 'hub/tiny', label: 'Tiny', role: 'asr', installed }] } }),
  });
  await open();
  const prompt = page.getByRole('region', { name: /^This needs a speech-to-text model/ });
  await expect.element(prompt).toHaveTextContent('512.0 MB');
  await expect.element(page.getByRole('button', { name: 'Choose file' })).toBeDisabled();
  await prompt.getByRole('button', { name: 'Other models' }).click();
  await expect.element(prompt).toHaveTextContent('1.2 GB');
  await prompt.getByRole('button', { name: 'Download Tiny' }).click();
  await expect.element(page.getByRole('button', { name: 'Choose file' })).toBeEnabled();
  await expect.element(prompt).not.toBeInTheDocument();
  // The downloaded model takes the place of 'small' and dictation is switched on, in a single
  // request.
  expect(chosen).toEqual([{ model_id: 'tiny', enabled: true }]);
  expect(requests).toContain('POST /models/install');
});

test('what somebody is saying survives that the page waits for the speech backend, that it is left, and a failure', async () => {
  store();
  answerDictation();
  answerRequests({
    'GET /dictation/readiness': { body: { ready: true } },
    'GET /dictation/prefs': { body: { enabled: true, model_id: 'tiny', mode: 'toggle' } },
    'GET /dictation/models': { body: { engine_available: true, models: [{ ...tiny, installed: true }] } },
  });
  // Set while `Gate` renders, which lets the test hide and show the page from outside.
  let wait: (waiting: boolean) => void;
  // A hidden Activity keeps the state of its children but cleans up their effects. A recording
  // that was tied to an effect of the page would end here.
  function Gate() {
    const [waiting, setWaiting] = useState(false);
    wait = setWaiting;
    return (
      <Activity mode={waiting ? 'hidden' : 'visible'}>
        <TranscriptionsPage />
      </Activity>
    );
  }
  const { router } = await showStudio({ pages: { '/transcriptions': Gate, '/clone': () => 'Cloning' } });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  // Hides the page and brings it back. The stop button must return by itself, which shows that the
  // recording or dictation went on meanwhile.
  const waitWith = async (stop: Locator) => {
    await expect.element(stop).toBeVisible();
    wait(true);
    await expect.element(stop).not.toBeInTheDocument();
    wait(false);
    await expect.element(stop).toBeVisible();
  };

  await button('Record').click();
  const stopRecording = page.getByRole('button', { name: 'Stop recording' });
  await waitWith(stopRecording);
  await router.navigate({ to: '/clone' });
  const back = page.getByRole('link', { name: 'Recording', exact: true });
  // The label and the running clock join without a space, as in 'Recording0:03'.
  await expect.element(back).toHaveTextContent(/^Recording\d:\d\d$/);
  await back.click();
  await expect.element(back).not.toBeInTheDocument();
  await stopRecording.click();
  await button('Dictation').click();
  await untilHeard(3);
  await waitWith(button('Stop'));
  // A finished utterance goes into the history at once, before the dictation ends.
  newestStenographer().tell({ type: 'final', final_kind: 'utterance', text: 'Dear Ines,' });
  await expect.element(history).toHaveTextContent('Dear Ines,');
  // The same words already stand where they grow.
  await expect.element(shown).not.toBeInTheDocument();
  newestStenographer().tell({ type: 'partial', text: 'The proofs arrived.' });
  // Not awaited, because the navigation hangs on the question that the next line answers.
  void router.navigate({ to: '/clone' });
  await button('Leave').click();
  // The summary may be told only after the page has said that no more sound will come.
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  newestStenographer().tell({ type: 'final', final_kind: 'summary', text: 'Dear Ines, The proofs arrived.' });
  // The summary replaces the utterance kept before, so there is one entry and not two.
  expect(loadTranscriptions()).toMatchObject([{ text: 'Dear Ines, The proofs arrived.' }]);
  await page.getByRole('button', { name: 'Open' }).click();
  await expect.element(shown).toHaveTextContent('The proofs arrived.');

  await button('Dictation').click();
  await expect.poll(() => Stenographer.opened.length).toBe(2);
  await untilHeard(3);
  newestStenographer().tell({ type: 'partial', text: 'Kind reg' });
  // The words understood so far are kept as an entry when the dictation breaks off, and no alert
  // repeats them.
  newestStenographer().tell({ type: 'error' });
  await expect.element(shown).toHaveTextContent('Kind reg');
  await expect.element(page.getByRole('alert').filter({ hasText: 'Kind reg' })).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Transcribe again' }).click();
  await expect.poll(() => newestStenographer().heard.at(-1)).toBe('EOF');
  newestStenographer().tell({ type: 'final', final_kind: 'summary', text: 'Kind regards' });
  // The second run replaces 'Kind reg' in its place instead of adding a third entry.
  expect(loadTranscriptions().map(({ text }) => text)).toEqual(['Kind regards', 'Dear Ines, The proofs arrived.']);

  await button('Dictation').click();
  // The fourth one: two dictations and the run of 'Transcribe again' have each opened one before.
  await expect.poll(() => Stenographer.opened.length).toBe(4);
  await untilHeard(3);
  newestStenographer().tell({ type: 'final', final_kind: 'utterance', text: 'One.' });
  await expect.element(history).toHaveTextContent('One.');
  // Replaced on the prototype, so that every write to local storage fails as it does when the
  // quota is used up. 'One.' was stored before this.
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  newestStenographer().tell({ type: 'final', final_kind: 'utterance', text: 'Two.' });
  newestStenographer().tell({ type: 'final', final_kind: 'summary', text: 'One. Two.' });
  // Words that could not be stored are shown in an alert, the only place that still has them.
  const unkept = page.getByRole('alert').filter({ hasText: 'One. Two.' });
  await expect.element(unkept).toBeVisible();
  await expect.element(shown).not.toBeInTheDocument();
  // Storage works again from here, yet the alert has to outlast leaving the page and coming back.
  full.mockRestore();
  await router.navigate({ to: '/clone' });
  await router.navigate({ to: '/transcriptions' });
  await expect.element(unkept).toBeVisible();
  expect(shown.elements()).toHaveLength(0);
  await unkept.getByRole('button', { name: 'Dismiss' }).click();
  // Only after the alert is dismissed does the entry that was stored in time show again.
  await expect.element(shown).toHaveTextContent('One.');
});
