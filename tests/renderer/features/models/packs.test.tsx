/*
 * Draws the performance packs and the licence gate in a browser page and checks what they say and
 * which requests they send. The show helper answers the backend's routes from a table, opens the
 * page and waits for the device label, then hands back two arrays that its handlers go on filling.
 * A test clicks first, waits for text on the page, and only then reads those arrays. Handlers
 * written as functions read variables of the test, so a test can change what the backend says
 * halfway through.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { PerformanceModelPacks } from '#page/features/models/packs/performance-model-packs.tsx';
import { ModelLicenceGate } from '#page/features/models/terms/model-licence-gate.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { DEDIRARUR, NLLB, SHERPA_TINY, WHISPER_BASE, WHISPER_LARGE } from '#shared/utils/models-and-engines.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

// One query client serves all tests of the module, so answers cached by one test would otherwise
// be shown to the next.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * The label equals the repo id, and the role is asr whatever the model is. Tests that depend on
 * another role or on a dictation_id spread it over the result.
 */
const model = (repo_id: string, size_gb: number, installed = false) => ({
  repo_id,
  label: repo_id,
  role: 'asr',
  size_gb,
  installed,
  supported: true,
});
/**
 * The sizes add up to the figures on the buttons. Only the first model is installed, so Quality
 * lacks 3 + 1 + 2 = 6 GB and Fast lacks 1 + 1 = 2 GB.
 */
const catalogue = [
  model(DEDIRARUR, 4, true),
  model(WHISPER_BASE, 1),
  model(WHISPER_LARGE, 3),
  model(SHERPA_TINY, 1),
  model(NLLB, 2),
];

const Packs = () => (
  <>
    <PerformanceModelPacks />
    <ModelLicenceGate />
  </>
);

interface Backend {
  free?: number;
  models?: object[];
  /**
   * Spread last into the table of show, so an entry here replaces the default answer of the same
   * route.
   */
  more?: Parameters<typeof answerRequests>[0];
  profile?: Answer;
  install?: (repoId: string) => Answer;
}

async function show({ free, models = catalogue, more, profile, install = () => ({ body: {} }) }: Backend) {
  const tiers: string[] = [];
  const installs: string[] = [];
  // The automatic choice resolves to Quality here. Tests that expect "auto" or a tier by name as
  // the saved value depend on this.
  const state = { global: 'auto', effective: {}, plan: { status: 'fits', resolved: 'quality' } };
  answerRequests({
    'GET /models': { body: { models, disk_free_gb: free, disk_headroom_gb: 5 } },
    'GET /models/install/status': { body: { jobs: [] } },
    'GET /setup/recommendations': { body: { device: { label: 'Test bench' } } },
    'GET /api/settings/performance-profile': { body: state },
    async 'PUT /api/settings/performance-profile'(request) {
      // Noted before the answer is chosen, so a tier that the backend refuses is in the list as
      // well.
      tiers.push(((await request.json()) as { tier: string }).tier);
      return profile ?? { body: state };
    },
    async 'POST /models/install'(request) {
      const { repo_id } = (await request.json()) as { repo_id: string };
      // Refused installations are noted too, because the id is pushed before install decides on
      // the answer.
      installs.push(repo_id);
      return install(repo_id);
    },
    ...more,
  });
  await showStudio({ pages: { '/': () => null }, frame: Packs });
  // The label comes from the recommendations, so once it is visible that request has been answered
  // and drawn, and a test may begin to click.
  await expect.element(page.getByText('Chosen for Test bench')).toBeVisible();
  return { tiers, installs };
}

test('a pack that is there takes over the work of its families before it is called in use', async () => {
  const chosen: unknown[] = [];
  // Both POST routes share this handler, so the bodies for speech and dictation land in one list.
  const choose = async (request: Request) => {
    chosen.push(await request.json());
    return { body: { active: 'any' } };
  };
  // The model is selected by its key "one", not by its repo id, which only ties the engine to a
  // model of the catalogue.
  const engine = (id: string, repo_id: string) => ({ id, available: true, curated_models: [{ key: 'one', repo_id }] });
  await show({
    models: [
      { ...model(DEDIRARUR, 4, true), role: 'tts' },
      model(WHISPER_BASE, 1, true),
      { ...model(SHERPA_TINY, 1, true), dictation_id: 'tiny' },
    ],
    more: {
      'GET /engines': {
        body: {
          tts: {
            active: 'moods',
            active_model: 'moods',
            backends: [engine('moods', 'moods'), engine('own', DEDIRARUR)],
          },
          asr: { active: 'whisper', active_model: 'one', backends: [engine('whisper', WHISPER_BASE)] },
        },
      },
      'POST /engines/select': choose,
      'POST /dictation/prefs': choose,
    },
  });
  await page.getByRole('button', { name: 'Fast' }).click();
  await page.getByRole('button', { name: 'Use Fast' }).click();
  await expect.element(page.getByText('In use: Fast').first()).toBeVisible();
  // The length is checked apart because arrayContaining lets extra entries pass. Two are right:
  // tts moves from moods to own and dictation gets its model, while asr already runs whisper with
  // the wanted model and is left alone. Their order is left open.
  expect(chosen).toHaveLength(2);
  expect(chosen).toEqual(
    expect.arrayContaining([
      { family: 'tts', backend_id: 'own', model_id: 'one' },
      { model_id: 'tiny', enabled: true },
    ]),
  );
});

test('what was chosen while a pack was being downloaded stays', async () => {
  let there = false;
  let listener = 'old';
  const started: string[] = [];
  // Worked out anew at each request: every id that was asked for is downloading until there turns
  // true, then done.
  const jobs = () => started.map((repo_id) => ({ repo_id, state: there ? 'done' : 'downloading' }));
  const selected: unknown[] = [];
  const engine = { id: 'whisper', available: true, curated_models: [{ key: 'base', repo_id: WHISPER_BASE }] };
  await show({
    install: (repoId) => (started.push(repoId), { body: {} }),
    more: {
      'GET /models': () => ({
        body: {
          models: [
            model(DEDIRARUR, 4, true),
            model(WHISPER_BASE, 1, there),
            { ...model(SHERPA_TINY, 1, there), dictation_id: 'tiny' },
          ],
        },
      }),
      'GET /models/install/status': () => ({ body: { jobs: jobs() } }),
      'GET /engines': () => ({ body: { asr: { active: listener, active_model: null, backends: [engine] } } }),
      'GET /dictation/prefs': { body: { enabled: true, model_id: 'other' } },
      'POST /engines/select': () => (selected.push('engine'), { body: { active: 'whisper' } }),
      async 'POST /dictation/prefs'(request) {
        selected.push(await request.json());
        return { body: {} };
      },
    },
  });
  await page.getByRole('button', { name: 'Fast' }).click();
  // The locator is declared further down, which works because test bodies run only after the whole
  // module has been evaluated.
  await installButton.click();
  await expect.element(page.getByText('Installing models: 2')).toBeVisible();
  // No await stands between these two assignments, so no request can see the finished download
  // together with the old listener.
  listener = 'newly chosen';
  there = true;
  // The page has to find out by asking again that the jobs are done, hence the longer wait.
  await expect.element(page.getByText('In use: Fast').first(), { timeout: 10_000 }).toBeVisible();
  // An "engine" entry would mean that the listener chosen meanwhile had been overruled. The
  // dictation model was "other" before and after, so the pack may still replace it.
  expect(selected).toEqual([{ model_id: 'tiny', enabled: true }]);
});

/**
 * The space after the word keeps out names such as "Installing". A locator is looked up at each
 * use, so this one follows the button as its pack and size change.
 */
const installButton = page.getByRole('button', { name: /^Install / });

test('what is offered keeps the automatic choice; what starts and what is refused are both told', async () => {
  const { tiers, installs } = await show({
    install: (repoId) =>
      repoId === WHISPER_LARGE ? { status: 507, body: { detail: 'The disk is full' } } : { body: {} },
  });
  await expect.element(installButton).toHaveTextContent('Install Quality (6.00 GB)');
  await installButton.click();
  // Three installations are sent and the large model is refused with 507, which leaves two. The
  // refusal does not stop those after it.
  await expect.element(page.getByText('Downloading 2 models').first()).toBeVisible();
  await expect.element(page.getByText('The disk is full').first()).toBeVisible();
  expect(installs).toEqual([WHISPER_LARGE, SHERPA_TINY, NLLB]);

  await page.getByRole('button', { name: 'Fast' }).click();
  await expect.element(installButton).toHaveTextContent('Install Fast (2.00 GB)');
  await installButton.click();
  // Quality was what the automatic choice came to, so "auto" was saved for it. Fast was picked by
  // hand and is saved by name.
  await expect.poll(() => tiers).toEqual(['auto', 'fast']);
});

test('a smaller pack than the automatic choice, offered because its models suit the machine, is put to use as itself', async () => {
  const curated = [DEDIRARUR, SHERPA_TINY];
  // Everything is installed, so nothing needs downloading, and only the two curated models speak
  // for Balanced against the resolved Quality.
  const models = catalogue.map((one) => ({ ...one, installed: true, curated: curated.includes(one.repo_id) }));
  const { tiers } = await show({ models, more: { 'GET /engines': { body: {} } } });
  await page.getByRole('button', { name: 'Use Balanced' }).click();
  await expect.poll(() => tiers).toEqual(['balanced']);
});

test('a pack says why its download has failed', async () => {
  const job = { repo_id: WHISPER_LARGE, state: 'failed', docs_topic: 'HF_MIRROR_UNREACHABLE' };
  await show({ more: { 'GET /models/install/status': { body: { jobs: [job] } } } });
  // The job carries no message of its own, only a topic, so the sentence must have been found
  // through that topic.
  await expect.element(page.getByRole('alert')).toHaveTextContent('The download server does not answer');
  await expect.element(installButton).toBeEnabled();
});

test('with little space the largest pack that fits is offered; one that does not fit says so and cannot be installed', async () => {
  const { tiers, installs } = await show({ free: 8, profile: { status: 500, body: { detail: 'No profile' } } });
  // Balanced needs 1 + 5 = 6 GB of the 8 that are free, whereas Quality would need 6 + 5 = 11.
  await expect.element(installButton).toHaveTextContent('Install Balanced (1.00 GB)');
  await page.getByRole('button', { name: 'Maximum' }).click();
  // The dots around the bracketed part of the sentence stand for its parentheses, which would form
  // a group if written plainly.
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent(/needs 11.0 GB .6.0 GB to download and 5 GB to spare., but only 8 GB/);
  await expect.element(installButton).toBeDisabled();

  await page.getByRole('button', { name: 'Balanced' }).click();
  await installButton.click();
  await expect.element(page.getByText('The installation failed: No profile').first()).toBeVisible();
  expect(tiers).toEqual(['balanced']);
  // The profile is saved before any download is asked for, so its failure leaves this list empty
  // although the tier was sent.
  expect(installs).toEqual([]);
});

test('all terms that a pack lacks are asked for in one question, clear of notices, and its download goes on by itself', async () => {
  const accepted = new Set<string>();
  // Reads the accepted set when called, so the same route tells of consent as soon as the accept
  // handler has noted it.
  const terms = (repo_id: string) => ({ repo_id, fingerprint: 'x', required: true, accepted: accepted.has(repo_id) });
  const lacking = [WHISPER_LARGE, NLLB];
  const { installs } = await show({
    install: (repo_id) =>
      lacking.includes(repo_id) && !accepted.has(repo_id)
        ? { status: 403, body: { detail: { code: 'model_licence_required', models: [terms(repo_id)] } } }
        : { body: {} },
    more: {
      ...Object.fromEntries(
        lacking.map((id) => [`GET /models/licenses/details/${id}`, () => ({ body: { acceptance: terms(id) } })]),
      ),
      async 'POST /models/licenses/accept'(request) {
        accepted.add(((await request.json()) as { repo_id: string }).repo_id);
        return { body: {} };
      },
    },
  });
  await installButton.click();
  const dialog = page.getByRole('dialog', { name: 'A licence needs your consent' });
  const accept = page.getByRole('button', { name: 'Accept licences (2)' });
  await expect.element(accept).toBeVisible();
  const notice = page.getByText(/download/i).last();
  await expect.element(notice).toBeVisible();
  const words = notice.element().getBoundingClientRect();
  for (const one of [accept, page.getByRole('heading', { name: 'A licence needs your consent' })]) {
    const { top, left, right, bottom } = one.element().getBoundingClientRect();
    // Two rectangles are clear of each other when one ends before the other begins, in height or
    // in width; one such side is enough.
    expect(words.bottom < top || words.top > bottom || words.right < left || words.left > right).toBe(true);
  }

  for (const id of lacking) await page.getByRole('checkbox', { name: id }).click();
  // The first round has already noted the refused ids. Counting from here shows that only the two
  // refused models are asked for again, not the one that went through.
  const before = installs.length;
  await accept.click();
  await expect.element(dialog).not.toBeInTheDocument();
  await expect.poll(() => installs.slice(before)).toEqual(lacking);
});
