/*
 * Mounts the status bar over a fake backend and checks what the engine rows say as the answers
 * behind them change. show() hands back a mutable record that the route handlers read at request
 * time. A test changes a field, lets the page read again, through invalidated queries, an ended
 * activity or the page's own timing, and then awaits the new state. The last test counts the
 * requests themselves, under fake timers.
 */
import { Outlet } from '@tanstack/react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { StatusBar } from '#page/features/status/status-bar.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import { answerRequests, type Answer } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => {
  // The client belongs to the module, so answers cached by one test would otherwise be served to
  // the next.
  queryClient.clear();
  // Set before the bar mounts, so that each test begins at the same level of detail. The first
  // test moves on to Details through the radio button.
  localStorage.setItem('ondrelle.engine-detail-level', 'models');
});
afterEach(() => {
  // Only the last test installs fake timers. Undoing it here also covers a run that fails halfway.
  vi.useRealTimers();
  vi.unstubAllGlobals();
  localStorage.clear();
});

const PROFILE = '/api/settings/performance-profile';
const engine = { id: 'dedirarur', display_name: 'Ondrelle (first)', available: true, hint: 'Speaks many languages' };

/** A backend in good order, whose speech model the test can move. */
async function show() {
  const backend = {
    status: {} as object,
    loaded: [] as object[],
    jobs: [] as object[],
    profile: { global: 'balanced', effective: { tts: 'balanced' }, applicable_families: ['tts'] } as object,
    down: false,
    usage: {} as Answer,
    rubbish: {} as Record<string, object>,
  };
  // Entries written as functions are evaluated at each request and follow the record above. Those
  // written as plain objects stay the same for the whole test.
  const table = {
    'GET /engines': () =>
      backend.down
        ? { status: 500 }
        : {
            body: {
              tts: { active: 'dedirarur', active_model: 'maker/Voice', backends: [engine] },
              asr: { active: 'whisper', active_model: 'a/base', backends: [{ id: 'whisper', available: true }] },
              llm: { active: 'off', backends: [{ id: 'off', display_name: 'Off', available: true }] },
            },
          },
    'GET /model/status': () => ({ body: backend.status }),
    'GET /model/loaded': () => ({ body: { models: backend.loaded } }),
    'GET /models': { body: { models: [] } },
    'GET /batch/jobs': () => ({ body: backend.jobs }),
    'GET /engines/translation': {
      body: { engines: [{ id: 'nllb', display_name: 'NLLB', installed: true }], active: 'nllb' },
    },
    'GET /engines/diarisation': { body: { active: null, options: [] } },
    'GET /dictation/prefs': { body: { enabled: true, model_id: 'tiny' } },
    'GET /dictation/models': {
      body: { engine_available: true, models: [{ id: 'tiny', label: 'Tiny', installed: true }] },
    },
    'GET /sysinfo': () => backend.usage,
    [`GET ${PROFILE}`]: () => ({ body: backend.profile }),
  };
  // Each route is wrapped so that an entry in rubbish under the same "GET /path" key takes the
  // place of its normal body. The returned list grows with each request, which the last test
  // relies on.
  const made = answerRequests(
    Object.fromEntries(
      Object.entries(table).map(([line, answer]) => [
        line,
        (): Answer => {
          // An empty object is truthy, so {} also counts as a replacement body and not as a
          // missing entry.
          const body = backend.rubbish[line];
          return body ? { body } : typeof answer === 'function' ? answer() : answer;
        },
      ]),
    ),
  );
  await showStudio({ pages: { '/': () => <StatusBar compact={false} /> }, frame: Outlet });
  return { backend, made };
}

/**
 * The state is part of the accessible name, so awaiting the row means awaiting its state. exact
 * keeps "Ready" from matching "Ready to use".
 */
const row = (family: string, state: string) =>
  page.getByRole('link', { name: `${family}: ${state}. Change engine`, exact: true });
/**
 * Looks the row up by family alone, whatever its state. element() reads the page at once without
 * waiting, so the row has to be there already.
 */
const mark = (family: string) =>
  page
    .getByRole('link', { name: new RegExp(`^${family}:`) })
    .element()
    .querySelector('[data-tone]');

test('a row follows its engine as it loads, works, is ready, leaves the memory and fails; no two look alike', async () => {
  const { backend } = await show();
  const looks = new Map<string, string>();
  // Waits for the state, then compares the markup of its mark with that of all states seen before,
  // and only then remembers it. A row without a mark counts as "turning", so a second state
  // without one would fail as well.
  const see = async (state: string) => {
    await expect.element(row('Text to speech', state)).toBeVisible();
    const shape = mark('Text to speech')?.innerHTML ?? 'turning';
    expect([...looks.values()]).not.toContain(shape);
    looks.set(state, shape);
  };
  await see('Ready to use');
  await expect.element(row('Writing help', 'Off')).toBeVisible();
  // Nobody has set it up, which is no fault.
  await expect.element(row('Speaker recognition', 'Off')).toBeVisible();

  // The activity stays open through the next two states: while the model is loading the row says
  // so, and the same activity shows as "Working…" once the status is ready.
  const release = beginAppActivity('synthesis');
  backend.status = { status: 'loading', sub_stage: 'loading_weights' };
  await see('Loading…');
  backend.status = { status: 'ready' };
  backend.loaded = [{ id: 'tts', name: 'Voice', device: 'cuda:0' }];
  await see('Working…');
  // With the work over, the row says "Ready" and not "Ready to use", because the model is still in
  // the loaded list.
  release();
  await see('Ready');

  // Reads only the model status and the loaded list again, and resolves when both refetches have
  // ended.
  const changed = () =>
    Promise.all(
      [queryKeys.modelStatus, queryKeys.loadedModels].map((queryKey) => queryClient.invalidateQueries({ queryKey })),
    );
  backend.loaded = [];
  await changed();
  // Checked with row() and not see(): the look of this state is already in the map and would clash
  // with itself.
  await expect.element(row('Text to speech', 'Ready to use')).toBeVisible();
  // The status itself is only "idle"; the failure is told by sub_stage and error.
  backend.status = { status: 'idle', sub_stage: 'error', error: 'Out of memory' };
  await changed();
  await see('Check setup');
  await expect.element(page.getByRole('button', { name: 'Local: Text to speech · Not available' })).toBeVisible();

  await page.getByRole('radio', { name: 'Details' }).click();
  await expect
    .element(page.getByRole('region', { name: 'Text to speech' }))
    .toHaveTextContent(/maker\/Voice.*Out of memory/);
});

test('an engine whose model is missing isn’t called ready', async () => {
  const { backend } = await show();
  await expect.element(row('Text to speech', 'Ready to use')).toBeVisible();
  // repo_id equals the active_model of the speech engine, so the missing model outweighs the
  // engine's own available: true.
  backend.rubbish = { 'GET /models': { models: [{ repo_id: 'maker/Voice', role: 'tts', installed: false }] } };
  await queryClient.invalidateQueries();
  await expect.element(row('Text to speech', 'Check setup')).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Local: Text to speech · Not available' })).toBeVisible();
});

test('what work leaves in memory shows as soon as it ends', async () => {
  const { backend } = await show();
  await expect.element(row('Text to speech', 'Ready to use')).toBeVisible();
  const release = beginAppActivity('synthesis');
  await expect.element(row('Text to speech', 'Working…')).toBeVisible();
  // Loaded and done between two readings.
  backend.loaded = [{ id: 'tts', name: 'Voice', device: 'cpu' }];
  // Nothing is invalidated after this, so the page has to read the loaded list again of its own
  // accord to get from "Working…" to "Ready".
  release();
  await expect.element(row('Text to speech', 'Ready')).toBeVisible();
});

test('the device panel shows no figures that can no longer be read', async () => {
  const { backend } = await show();
  backend.usage = { body: { cpu: 37, ram: 4, total_ram: 16, gpu_utilization: null, vram: 0, total_vram: 0 } };
  await page.getByRole('button', { name: /^Local:/ }).click();
  await expect.element(page.getByText('37%')).toBeVisible();
  // Again without invalidating: the open panel asks by itself, meets the 503 and must drop the 37%
  // it had, not keep it as the last known figure.
  backend.usage = { status: 503 };
  await expect.element(page.getByRole('button', { name: 'Retry' })).toBeVisible();
  await expect.element(page.getByText('37%')).not.toBeInTheDocument();
});

test('work through many videos shows at the engine that is at it', async () => {
  const { backend } = await show();
  await expect.element(row('Speech to text', 'Ready to use')).toBeVisible();
  // The stage decides which row is at work: "transcribe" belongs to speech to text, so translation
  // stays as it was.
  backend.jobs = [{ id: 'film', status: 'running', progress: { stage: 'transcribe' } }];
  await queryClient.invalidateQueries({ queryKey: queryKeys.batchJobLists });
  await expect.element(row('Speech to text', 'Working…')).toBeVisible();
  await expect.element(row('Translation', 'Ready to use')).toBeVisible();
});

test('an answer that makes no sense is a failed reading, and the rest of the bar stands', async () => {
  const { backend } = await show();
  await expect.element(row('Translation', 'Ready to use')).toBeVisible();
  // These bodies arrive with a good status but the wrong shape: a null among the models, or no
  // list at all. Translation loses its own source and shows it, while text to speech still has its
  // engine and status answers.
  backend.rubbish = {
    'GET /model/loaded': { models: [null] },
    'GET /batch/jobs': {},
    'GET /engines/translation': {},
    [`GET ${PROFILE}`]: {},
  };
  await queryClient.invalidateQueries();
  await expect.element(row('Translation', 'Check setup')).toBeVisible();
  await expect.element(row('Text to speech', 'Ready to use')).toBeVisible();
  // With the normal bodies back, one more reading must be enough to recover.
  backend.rubbish = {};
  await queryClient.invalidateQueries();
  await expect.element(row('Translation', 'Ready to use')).toBeVisible();
});

test('a quiet minute takes 14 requests at most, and a hidden window none', async () => {
  // Installed before the bar mounts, so that the timers it starts are fake ones.
  // requestAnimationFrame is left real, since minute() waits on it.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] });
  const { made } = await show();
  await expect.poll(() => made.length).toBeGreaterThan(8);
  // Five more seconds let the requests of the first load finish, so they don't count towards the
  // quiet minute.
  await vi.advanceTimersByTimeAsync(5000);
  const minute = async () => {
    // Emptied in place because new requests are pushed onto this same array. For the same reason
    // the result is a copy.
    made.length = 0;
    // One second at a time, with a real frame in between, lets answers arrive before the next
    // timers fire. A single jump of 60 seconds would run them with replies still pending.
    for (let second = 0; second < 60; second++) {
      await vi.advanceTimersByTimeAsync(1000);
      // Answers come by the real clock.
      await new Promise((resolve) => requestAnimationFrame(resolve));
    }
    return [...made];
  };
  const quiet = await minute();
  // The lower bound shows that the bar still polls; without it, one that had stopped altogether
  // would pass the limit of 14.
  expect(quiet.length).toBeGreaterThan(4);
  expect(quiet.length, quiet.join('\n')).toBeLessThanOrEqual(14);

  // The getter alone changes nothing until the event makes its listeners look again. Both are
  // undone at the end, because the query client's idea of visibility outlives the test.
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  window.dispatchEvent(new Event('visibilitychange'));
  expect(await minute()).toEqual([]);
  visibility.mockRestore();
  window.dispatchEvent(new Event('visibilitychange'));
});
