/*
 * Drives the settings pages for recognition, speech, diarisation and dictation engines against
 * tables of prepared HTTP answers. Server state lives in local variables of a test, and route
 * functions read them when a request arrives, so a POST handler can change what the next GET
 * reports. Request bodies worth checking are gathered in one shared array, which is emptied
 * whenever a page is shown. Tests then act as a person would and compare both the visible text and
 * the gathered bodies.
 */
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { DiarisationSettings } from '#page/features/models/engines/diarisation-settings.tsx';
import { DictationList } from '#page/features/models/engines/dictation-list.tsx';
import { RecognitionEngines, SpeechEngines } from '#page/features/models/engines/engine-family-list.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { MODEL_LICENCE_REQUIRED_EVENT } from '#page/lib/models/model-licence.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';
import { notInVersionReason } from '#shared/utils/engine-reasons.ts';
import type { EngineBackend } from '#shared/wire/engines.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import type { LicenceAcceptance } from '#shared/wire/model-terms.ts';

// The query client is one module-wide instance, so answers cached by one test would otherwise be
// served to the next.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * Holds only the bodies of routes wrapped in taking, plus those a handler pushes itself. Other
 * requests leave no trace here.
 */
const bodies: unknown[] = [];
/**
 * Wraps an answer so that the JSON body is recorded before the answer is worked out. A refused
 * request is therefore recorded too, and an answer given as a function runs once per request, so
 * it may change state or hand out a different reply each time.
 */
const taking =
  (answer: Answer | (() => Answer)) =>
  async (request: Request): Promise<Answer> => {
    bodies.push(await request.json());
    return typeof answer === 'function' ? answer() : answer;
  };

/**
 * Clears the array in place, since the wrapped routes hold on to that same array. The test's table
 * is spread last, so it can replace a default route, as the download test does with the install
 * status. The returned list names the requests made, in the form "POST /path".
 */
async function show(Page: () => ReactNode, table: Parameters<typeof answerRequests>[0], models: CatalogueModel[] = []) {
  bodies.length = 0;
  const made = answerRequests({
    'GET /models': { body: { models } },
    'GET /models/install/status': { body: { jobs: [] } },
    'GET /model/loaded': { body: { models: [] } },
    ...table,
  });
  await showStudio({ pages: { '/settings/models': Page } });
  return made;
}

/**
 * Finds a list item by the exact text of its level 3 heading. Exact matching matters because names
 * overlap: "faster-whisper" is also the start of longer ids.
 */
const row = (name: string) =>
  page.getByRole('listitem').filter({ has: page.getByRole('heading', { name, exact: true, level: 3 }) });
/**
 * The exact name keeps "Install" from also matching "Installing… 43%".
 */
const button = (name: string, of: string) => row(of).getByRole('button', { name, exact: true });
const model = (repo_id: string, more: Partial<CatalogueModel> = {}): CatalogueModel => ({
  repo_id,
  label: repo_id,
  role: 'asr',
  installed: true,
  ...more,
});
const engine = (id: string, more: Partial<EngineBackend> = {}): EngineBackend => ({
  id,
  display_name: id,
  available: true,
  ...more,
});

test('an engine is chosen with the model that a person picks, and the notice tells where it runs', async () => {
  // Changed in the middle of the test. The GET route returns this same object, so a refetch sees
  // the new values.
  const state: { active: string; active_model: string; backends: EngineBackend[] } = {
    active: 'faster-whisper',
    active_model: 'base',
    backends: [
      engine('faster-whisper', {
        curated_models: [
          { key: 'base', repo_id: 'a/base' },
          { key: 'turbo', repo_id: 'a/turbo' },
        ],
      }),
      engine('whisperx', { available: false, reason: 'CUDA 11 found' }),
    ],
  };
  // Replies are taken from the front, one per selection, so their order must follow the clicks
  // below. The padded reason must appear trimmed after the colon, the blank one must give the
  // plain "Engine changed" notice, and the 409 must become an alert.
  const answers: Answer[] = [
    { body: { active: 'faster-whisper', routing_status: 'cpu_fallback', routing_reason: ' no CUDA ' } },
    { body: { active: 'faster-whisper', routing_status: 'accelerated', routing_reason: ' ' } },
    { status: 409, body: { detail: 'A transcription runs' } },
  ];
  await show(
    RecognitionEngines,
    {
      'GET /engines': () => ({ body: { asr: state } }),
      'POST /engines/select': taking(() => answers.shift()!),
    },
    [model('a/turbo'), model('a/base'), model('Systran/faster-own'), model('b/other')],
  );

  await expect.element(row('faster-whisper')).toHaveTextContent(/Models installed: 2 of 2/);
  await expect.element(row('whisperx')).toHaveTextContent(/CUDA 11 found/);
  // elements() looks once and doesn't retry, so it comes after awaited checks that prove the rows
  // are drawn.
  for (const name of ['whisperx', 'b/other']) expect(button('Select', name).elements()).toEqual([]);

  const picks = row('faster-whisper').getByRole('group');
  // The model list names a/turbo first, yet a/base is expected here, as in curated_models. The
  // next group is therefore a/turbo, and selecting it sends its key "turbo" rather than its repo
  // id.
  await expect.element(picks.nth(1)).toHaveAccessibleName('a/base');
  await picks.nth(2).getByRole('button', { name: 'Select' }).click();
  await expect.element(page.getByText('faster-whisper runs on the processor: no CUDA').first()).toBeVisible();

  // This id is not among the listed backends, yet the faster-whisper row must go on working and
  // send the active id. The invalidation is needed to make the page fetch the changed state.
  state.active = 'faster-whisper-isolated';
  await queryClient.invalidateQueries();
  await button('Select', 'Systran/faster-own').click();
  await expect.element(page.getByText('Engine changed').first()).toBeVisible();

  await button('Select', 'Systran/faster-own').click();
  await page.getByRole('alert').getByText('Technical details').click();
  await expect.element(page.getByText('A transcription runs')).toBeVisible();
  await page.getByRole('alert').getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();

  // The model is not among the curated ones, so its repo id is sent where a key would otherwise
  // go. The same body is expected twice, once for the accepted choice and once for the refused
  // one.
  const isolated = { family: 'asr', backend_id: 'faster-whisper-isolated', model_id: 'Systran/faster-own' };
  expect(bodies).toEqual([{ family: 'asr', backend_id: 'faster-whisper', model_id: 'turbo' }, isolated, isolated]);
});

test('an engine that can’t run offers the one thing that helps: its terms, its package or the shared runtime', async () => {
  // Replaced as the test goes on. The status route is a function, so each read reports the current
  // value.
  let runtime: object = { installed: false, supported: true };
  // Both flags are set to show which one wins: until the terms are accepted, the row offers the
  // licence and no Install button.
  const pocket = { license_required: true, one_click_install: true };
  await show(
    SpeechEngines,
    {
      'GET /engines': {
        body: {
          tts: {
            active: 'first',
            backends: [
              engine('first'),
              engine('pockettts', { available: false, ...pocket }),
              engine('choir', { available: false, one_click_install: true }),
              engine('audiocpp', { available: false }),
              engine('foreign', { available: false }),
              engine('never', { available: false, reason: notInVersionReason }),
            ],
          },
        },
      },
      'GET /engines/sidecar/choir/install/status': {
        body: { installed: false, job: { state: 'failed', error: 'No route', remediation: 'Check the proxy.' } },
      },
      'GET /engines/audiocpp/runtime/install/status': () => ({ body: runtime }),
      'POST /engines/audiocpp/runtime/install': () => {
        // The button must turn the fraction 0.426 into a rounded 43%.
        runtime = { ...runtime, job: { state: 'running', progress: 0.426 } };
        return { body: {} };
      },
    },
    [model('a/foreign', { role: 'tts', engines: ['foreign'], supported: false, installed: false })],
  );
  // Of the five engines that can't run, only "foreign", whose model is unsupported, and "never",
  // which is not in this version, are counted. The other three have something a person can do and
  // stay out of that group.
  await expect.element(page.getByText('Not available (2)')).toBeVisible();
  await expect.element(row('pockettts').getByRole('button', { name: /^Accept licence/ })).toBeVisible();
  expect(button('Install', 'pockettts').elements()).toEqual([]);
  // A failed job must leave the button usable for another try, with both the error and its remedy
  // under the details.
  await expect.element(button('Install', 'choir')).toBeEnabled();
  await row('choir').getByText('Technical details').click();
  await expect.element(row('choir')).toHaveTextContent(/No route\s+Check the proxy\./);

  await button('Install', 'audiocpp').click();
  await expect.element(row('audiocpp').getByRole('button', { name: 'Installing… 43%' })).toBeDisabled();
  // Nothing is invalidated here, so the button can only go away if the page reads the status again
  // by itself while the job runs.
  runtime = { installed: true, supported: true };
  // The pattern covers "Install" as well as "Installing…", so neither form may remain.
  await expect.element(row('audiocpp').getByRole('button', { name: /^Install/ })).not.toBeInTheDocument();
});

test('the terms of an engine and of its model come first; then one press installs both', async () => {
  let accepted = false;
  const asked = vi.fn<(event: Event) => void>();
  // The listener removes itself after the first event.
  window.addEventListener(MODEL_LICENCE_REQUIRED_EVENT, asked, { once: true });
  // Built afresh for each GET, so it picks up the acceptance made in between.
  const pocket = () =>
    engine('pockettts', {
      available: false,
      one_click_install: true,
      license_required: true,
      license_accepted: accepted,
    });
  // The model has terms of its own, and accepting those of the engine does not change this record.
  const terms = { repo_id: 'a/pocket', fingerprint: 'f', required: true, accepted: false } as LicenceAcceptance;
  const made = await show(
    SpeechEngines,
    {
      'GET /engines': () => ({ body: { tts: { active: 'first', backends: [engine('first'), pocket()] } } }),
      'GET /engines/sidecar/pockettts/install/status': { body: { installed: false } },
      'POST /api/settings/license': () => {
        accepted = true;
        return { body: {} };
      },
      'POST /models/install': taking({ body: {} }),
      'POST /engines/sidecar/pockettts/install': { body: {} },
    },
    [model('a/pocket', { role: 'tts', engines: ['pockettts'], installed: false, license_acceptance: terms })],
  );
  const accept = row('pockettts').getByRole('button', { name: /^Accept licence/ });
  await expect.element(accept).toBeVisible();
  expect(button('Download', 'pockettts').elements()).toEqual([]);
  await accept.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Accept' }).click();
  // With the engine's terms accepted, the page must ask for the model's, passing its record in the
  // event. Until the event arrives the optional chain gives undefined, and the poll tries again.
  await expect.poll(() => asked.mock.calls[0]?.[0]).toMatchObject({ detail: [terms] });

  await button('Install', 'pockettts').click();
  // The engine's install route is not wrapped in taking, so it shows up in the list of requests,
  // while the array below holds only the model download.
  await expect.poll(() => made).toContain('POST /engines/sidecar/pockettts/install');
  expect(bodies).toEqual([{ repo_id: 'a/pocket' }]);
});

test('an engine whose model is missing leads to the download, after its terms and after a choice that is refused', async () => {
  let accepted = false;
  const detail = { error: 'model_not_downloaded', repo_id: 'a/three', message: 'Not there' };
  // Here availability itself depends on the terms, so the engine can be selected once they are
  // accepted, even though its model is still missing.
  const three = () =>
    engine('supertonic3', { available: accepted, license_required: true, license_accepted: accepted });
  await show(
    SpeechEngines,
    {
      'GET /engines': () => ({ body: { tts: { active: 'first', backends: [engine('first'), three()] } } }),
      'POST /api/settings/license': () => {
        accepted = true;
        return { body: {} };
      },
      'POST /engines/select': { status: 409, body: { detail } },
      'POST /models/install': taking({ body: {} }),
    },
    [model('a/three', { role: 'tts', engines: ['supertonic3'], installed: false })],
  );
  await row('supertonic3')
    .getByRole('button', { name: /^Accept licence/ })
    .click();
  await page.getByRole('dialog').getByRole('button', { name: 'Accept' }).click();
  // Nobody pressed Download: accepting the terms is enough to start it.
  await expect.poll(() => bodies).toEqual([{ repo_id: 'a/three' }]);

  // The server refuses with a 409 whose detail carries an error code and a repo id. The page must
  // turn the code into a sentence and offer the download, which adds a second, equal body.
  await button('Select', 'supertonic3').click();
  const notice = page.getByRole('alert').filter({ hasText: 'The model is not downloaded.' });
  await notice.getByRole('button', { name: 'Download' }).click();
  await expect.poll(() => bodies).toEqual([{ repo_id: 'a/three' }, { repo_id: 'a/three' }]);
  await expect.element(notice).not.toBeInTheDocument();
});

test('a download among the models of an engine unfolds its row', async () => {
  const curated_models = ['a/base', 'a/turbo'].map((repo_id) => ({ key: repo_id, repo_id }));
  await show(
    RecognitionEngines,
    {
      'GET /engines': {
        body: { asr: { active: 'draft', backends: [engine('draft'), engine('faster-whisper', { curated_models })] } },
      },
      'GET /models/install/status': {
        body: { jobs: [{ repo_id: 'a/base', state: 'running', bytes_done: 10, total_bytes: 100 }] },
      },
    },
    curated_models.map(({ repo_id }) => model(repo_id, { installed: false })),
  );
  // No click comes before this. The active engine is "draft", so it is the running job that must
  // open the other row.
  await expect.element(row('faster-whisper').getByRole('progressbar')).toBeVisible();
});

test('an engine takes its model from a folder that the person picks, and never without a grant', async () => {
  const PLACE = '/api/settings/engines/tts/dedirarur/local-model';
  // Undefined until the PUT succeeds. The GET route reads it each time, which is how the saved
  // folder gets onto the page.
  let path: string | undefined;
  const chooseEngineModelDirectory = vi.fn(async () => ({ authorization: 'grant-1', path: '/models' }));
  const unfit = { path: '/models/b', name: 'Broken', validation: { status: 'invalid', code: 'missing_assets' } };
  const fit = { path: '/models/a', name: 'Fit', validation: { status: 'valid', code: 'complete' } };
  // Valid like the first candidate but without an authorization, so the only thing against it is
  // the lack of a grant.
  const spent = { ...fit, path: '/models/c' };
  bridgeDouble({ files: { chooseEngineModelDirectory } });
  await show(SpeechEngines, {
    'GET /engines': { body: { tts: { active: 'dedirarur', backends: [engine('dedirarur')] } } },
    [`GET ${PLACE}`]: () => ({ body: { path } }),
    [`POST ${PLACE}/discover`]: taking({ body: { candidates: [{ ...fit, authorization: 'grant-2' }, spent, unfit] } }),
    [`PUT ${PLACE}`]: taking(() => {
      path = '/models/a';
      return { body: {} };
    }),
    [`DELETE ${PLACE}`]: { status: 409, body: { detail: 'It is speaking' } },
  });
  await page.getByRole('button', { name: 'dedirarur', expanded: false }).click();
  await expect.element(page.getByText('The engine’s own model')).toBeVisible();
  const search = page.getByRole('button', { name: 'Search folder' });
  // Two direct DOM clicks with no await between them imitate a fast double press, and the folder
  // picker must still open only once. element() does not wait, so the panel has to be visible
  // already.
  (search.element() as HTMLElement).click();
  (search.element() as HTMLElement).click();
  const use = page.getByRole('button', { name: 'Use this model' });
  // The buttons follow the order of the candidates: the last is invalid, the middle one has no
  // grant, and only the first can be used.
  await expect.element(use.nth(2)).toBeDisabled();
  await expect.element(use.nth(1)).toBeDisabled();
  expect(chooseEngineModelDirectory).toHaveBeenCalledExactlyOnceWith('dedirarur');
  await use.first().click();
  await expect.element(page.getByText('Saved', { exact: true })).toBeVisible();
  await expect.element(page.getByText('/models/a')).toBeVisible();
  expect(use.elements()).toEqual([]);
  // The grant from the picker pays for the search, and the one attached to the candidate pays for
  // saving. Each request sends its grant and not a path.
  expect(bodies).toEqual([{ authorization: 'grant-1' }, { authorization: 'grant-2' }]);

  await page.getByRole('button', { name: 'Use default' }).click();
  // The DELETE route refuses, so the general sentence and the server's own detail must stand in
  // one alert.
  await expect.element(page.getByRole('alert')).toHaveTextContent(/The engine is busy.*It is speaking/);
});

test('speakers are told apart once model and runtime are there', async () => {
  const sortformer = { id: 'audiocpp-sortformer', label: 'Sortformer', model: 'sortformer', model_installed: true };
  // One flag drives both the engine option and the runtime status, so the install request makes
  // the two agree at the next read.
  let ready = false;
  await show(
    DiarisationSettings,
    {
      'GET /engines/diarisation': () => ({
        body: { active: null, options: [{ ...sortformer, installed: ready, runtime_installed: ready }] },
      }),
      'GET /engines/audiocpp/runtime/install/status': () => ({ body: { installed: ready, supported: true } }),
      'POST /engines/audiocpp/runtime/install': () => {
        ready = true;
        return { body: {} };
      },
      'POST /engines/diarisation/select': taking({ body: { active: 'audiocpp-sortformer' } }),
    },
    [model('audio-cpp/audio.cpp-gguf', { role: 'Diarization' }), model('c/prints', { role: 'diarisation' })],
  );
  await expect.element(row('c/prints')).toBeVisible();
  // The model is installed but the runtime is not, and that alone must keep Select away.
  expect(button('Select', 'Sortformer').elements()).toEqual([]);
  await button('Install', 'Sortformer').click();
  await button('Select', 'Sortformer').click();
  await expect.element(page.getByText('Engine changed').first()).toBeVisible();
  expect(bodies).toEqual([{ engine_id: 'audiocpp-sortformer' }]);
});

test('dictation is switched on only when it would work, and by choosing a model', async () => {
  let prefs = { enabled: false, model_id: 'tiny', mode: 'toggle' };
  const known = (id: string, installed: boolean) => ({ id, repo_id: `d/${id}`, label: `The ${id} one`, installed });
  await show(
    DictationList,
    {
      'GET /dictation/prefs': () => ({ body: prefs }),
      'GET /dictation/models': { body: { engine_available: true, models: [known('tiny', false), known('big', true)] } },
      'POST /dictation/prefs': async (request) => {
        // The body is read by hand because it must be merged into the preferences, and taking does
        // not pass it on to the answer.
        const change = (await request.json()) as Partial<typeof prefs>;
        bodies.push(change);
        prefs = { ...prefs, ...change };
        return { body: prefs };
      },
    },
    [model('d/tiny', { installed: false })],
  );
  const toggle = page.getByRole('switch', { name: 'Dictation' });
  await expect.element(button('Download', 'The tiny one')).toBeVisible();
  // The preferred model "tiny" is not installed, so switching on would lead nowhere.
  await expect.element(toggle).toBeDisabled();
  await expect.element(page.getByText(/^Download and select/)).toBeVisible();
  await button('Select', 'The big one').click();
  await expect.element(toggle).toBeChecked();
  // Choosing a model must also move the focus from the pressed button to the heading of the chosen
  // row.
  await expect.element(page.getByRole('heading', { name: 'The big one' })).toHaveFocus();
  await toggle.click();
  await expect.element(toggle).not.toBeChecked();
  await expect.element(toggle).toBeEnabled();
  // Choosing sends the model and switches dictation on in one request. Switching off sends only
  // the changed field, so "big" remains the model and the switch stays usable.
  expect(bodies).toEqual([{ model_id: 'big', enabled: true }, { enabled: false }]);
});

test('the size of an engine’s weights is chosen and downloaded, and what is used meanwhile is said', async () => {
  const sizes = [
    { quant: 'q4', tag: 'Q4', installed: true, approx_size_mb: 9 },
    { quant: 'q8', tag: 'Q8', installed: false, approx_size_mb: 14 },
  ];
  let status: object = {
    options: sizes,
    recommended: 'q4',
    selected: 'q4',
    selection: 'auto',
    selection_source: 'auto',
    hardware: { backend: 'cpu' },
    in_use: 'q4',
    runtime: { ready: true },
  };
  await show(SpeechEngines, {
    'GET /engines': { body: { tts: { active: null, backends: [engine('dedirarur-gguf')] } } },
    'GET /engines/dedirarur-gguf/quants': () => ({ body: status }),
    'POST /engines/dedirarur-gguf/quants/select': taking(() => {
      // in_use is left at q4 on purpose: the gap between the selected and the used size is what
      // makes the page say that Q4 serves meanwhile.
      status = { ...status, selected: 'q8', selection: 'q8', selection_source: 'settings' };
      return { body: {} };
    }),
    'POST /engines/dedirarur-gguf/quants/download': taking(() => {
      // The request itself succeeds, and the failure is reported through the status, so the page
      // must read that again to show the alert.
      status = { ...status, download: { state: 'failed', quant: 'q8', error: 'Connection lost' } };
      return { body: {} };
    }),
    'POST /engines/dedirarur-gguf/selftest': { body: { ok: true, duration_ms: 1234, audio_seconds: 1.5 } },
  });
  await page.getByRole('button', { name: 'dedirarur-gguf', expanded: false }).click();
  await page.getByRole('combobox', { name: 'Model size' }).click();
  await page.getByRole('option', { name: 'Q8 · 14 MB' }).click();
  await expect.element(page.getByText('Q4 is used until your choice has been downloaded.')).toBeVisible();
  await page.getByRole('button', { name: 'Download Q8 (14 MB)' }).click();
  await page.getByRole('alert').getByText('Technical details').click();
  await expect.element(page.getByText('Connection lost')).toBeVisible();
  await page.getByRole('alert').getByRole('button', { name: 'Dismiss' }).click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Self-test' }).click();
  // 1.5 seconds of audio is shown with two decimals and 1234 ms becomes 1.2 s. The answer has no
  // sample rate, hence the question mark.
  await expect.element(page.getByText('1.50 s at ? kHz in 1.2 s')).toBeVisible();
  // The first body comes from choosing the size and the second from downloading it.
  expect(bodies).toEqual([{ quant: 'q8' }, { quant: 'q8' }]);
});
