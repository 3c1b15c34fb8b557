/*
 * Covers the performance settings: time limits, device choice, memory, video export and the
 * reading of a GPU report. Two readers are called directly with values; the panels are drawn in a
 * page whose backend is a table of answers. Handlers often close over a variable or array of the
 * test, so that one request can change what the next one finds. The checks then compare what the
 * page shows with the bodies that were sent.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { BackendSettings } from '#page/components/settings/backend-settings.tsx';
import { CompileSetting } from '#page/features/performance/compile-setting.tsx';
import { ComputeDevice } from '#page/features/performance/compute-device.tsx';
import { readGpuReport } from '#page/features/performance/gpu-report.ts';
import { MemoryManagement } from '#page/features/performance/memory-management.tsx';
import { readBudget } from '#page/features/performance/time-budget.ts';
import { TimeBudgets } from '#page/features/performance/time-budgets.tsx';
import { VideoExportSettings } from '#page/features/performance/video-export-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { beginAppActivity } from '#page/lib/backend/activities.ts';
import type { BackendStage } from '#shared/wire/backend.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

const show = (frame: () => React.ReactNode) => showStudio({ pages: { '/': () => null }, frame });
/**
 * The exact match matters because "Unload" and "Clear caches" are both contained in "Unload all +
 * clear caches".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

// Zero, text that is no number and anything above 21600 give undefined. The upper bound itself is
// allowed, fractions are kept, and exponents are understood, so "1e3" becomes 1000.
test.each([
  ['', undefined],
  ['0', undefined],
  ['abc', undefined],
  ['21600.5', undefined],
  ['21600', 21_600],
  ['0.001', 0.001],
  ['1e3', 1000],
])('a time limit of "%s" is read as %s', (text, seconds) => expect(readBudget(text)).toBe(seconds));

test('a typed time limit outlasts what the backend says meanwhile, and is saved as a number', async () => {
  // Read anew by each answer, so assigning it changes what the next reading of the system info
  // returns.
  let seconds = 900;
  const sent: unknown[] = [];
  answerRequests({
    'GET /system/info': () => ({ body: { generate_timeout_s: seconds, cpu_generate_timeout_s: 7200 } }),
    async 'POST /system/set-env'(request) {
      sent.push(await request.json());
      return { body: { shadowed: true } };
    },
  });
  await show(TimeBudgets);
  const field = page.getByRole('spinbutton', { name: 'On the graphics card' });
  await expect.element(field).toHaveValue(900);
  await field.fill('0600');
  seconds = 1200;
  // Waits until the panel has read 1200 from the backend. Only then does the 600 in the field
  // prove that typing wins over a fresh answer.
  await queryClient.invalidateQueries({ queryKey: queryKeys.systemInfo });
  await expect.element(field).toHaveValue(600);
  await button('Save').first().click();
  await expect.element(page.getByText('An environment variable sets this')).toBeVisible();
  // The text "0600" was typed, but it goes out as "600": the input is turned into a number and
  // then back into a string.
  expect(sent).toEqual([{ key: 'KESTRANE_GENERATE_TIMEOUT_S', value: '600' }]);
});

test('what has no effect, or one at once, is not said to wait for a restart', async () => {
  answerRequests({
    'GET /system/info': { body: { cpu_generate_timeout_s: 7200, generate_timeout_restart_required: false } },
    'POST /system/set-env': { body: { shadowed: false } },
    'GET /api/settings/perf/torch-compile-disabled': { body: { enabled: false, device: 'cpu' } },
  });
  await show(() => (
    <>
      <CompileSetting />
      <TimeBudgets />
    </>
  ));
  await expect.element(page.getByText('Has no effect here')).toBeVisible();
  await page.getByRole('spinbutton', { name: 'On the processor' }).fill('60');
  // Each limit has its own save button, and the one for the processor comes last.
  await button('Save').last().click();
  // Matched exactly, so a longer sentence that contains the word would not pass. It also shows
  // that the answer has arrived before the single look for the restart text below.
  await expect.element(page.getByText('Saved', { exact: true })).toBeVisible();
  expect(page.getByText('after a restart').elements()).toHaveLength(0);
});

test('while there is no backend its state stands in place of its settings; what was typed stays', async () => {
  // Does nothing but count its calls. The stages that would follow a restart are pushed by the
  // test itself.
  const restart = vi.fn(async () => {});
  const host = bridgeDouble({ backend: { restart } });
  answerRequests({ 'GET /system/info': { body: { generate_timeout_s: 900, cpu_generate_timeout_s: 7200 } } });
  await show(() => (
    <BackendSettings>
      <TimeBudgets />
    </BackendSettings>
  ));
  // Plays the host's part by sending a status to the page. The port is the number that the message
  // about the occupied port must name.
  const stage = (next: BackendStage) => host.push('backend:status', { stage: next, port: 3900, logTail: [] });
  stage('ready');
  const field = page.getByRole('spinbutton', { name: 'On the processor' });
  await field.fill('60');
  stage('port_in_use');
  await expect.element(page.getByText('Port 3900 is in use by another program')).toBeVisible();
  // The field is removed, not just hidden, so the typed text has to be kept somewhere outside it.
  await expect.element(field).not.toBeInTheDocument();
  await button('Retry').click();
  expect(restart).toHaveBeenCalledOnce();
  stage('starting');
  await expect.element(button('Retry')).not.toBeInTheDocument();
  stage('ready');
  // The backend still says 7200, so 60 can only be what was typed before the field went away.
  await expect.element(field).toHaveValue(60);
});

test('a report from a newer backend leaves out what the page has no words for', () => {
  const engine = (id: string, code: string) => ({ kind: 'tts', id, name: id, code });
  const { state, cards, remedies, engines, onGpu } = readGpuReport({
    state: 'quantum',
    gpus: [
      { name: 'A', vram_gb: 8 },
      { name: 'B', vram_gb: 0 },
    ],
    options: ['pray', 'update_nvidia_driver'],
    engines: [
      engine('a', 'gpu_caveat'),
      engine('b', 'not_installed'),
      engine('c', 'new'),
      engine('d', 'cpu_by_design'),
    ],
  });
  // An unknown state becomes "unknown", a card with 0 GB is named without its size, and a remedy
  // the page does not know is dropped.
  expect([state, cards, remedies]).toEqual(['unknown', ['A (8 GB)', 'B'], ['update_nvidia_driver']]);
  // The engine that is not installed and the one with an unknown code are left out. Of the two
  // that remain, one counts as running on the GPU.
  expect([engines.map(({ id }) => id), onGpu]).toEqual([['a', 'd'], 1]);
});

test('a refused device leaves the old one chosen; reading again takes the failure back', async () => {
  answerRequests({
    'GET /api/settings/compute-device': {
      body: { value: 'auto', available_families: ['cuda', 'cuda', 'cpu'], effective_family: 'cuda' },
    },
    'PUT /api/settings/compute-device': { status: 500, body: {} },
    'GET /api/settings/cuda-device': { body: { value: 'auto', devices: [{ value: '0', index: 0, name: 'One' }] } },
  });
  await show(ComputeDevice);
  const auto = button('Auto');
  await expect.element(auto).toHaveAttribute('aria-pressed', 'true');
  // The backend lists cuda twice, yet there must be one button for it.
  expect(page.getByRole('button', { name: 'CUDA' }).elements()).toHaveLength(1);
  await button('CPU').click();
  // The alert is awaited first because Auto was pressed before the click as well; without it the
  // next check could pass before the refusal arrives.
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(auto).toHaveAttribute('aria-pressed', 'true');
  // Saving would fail again with 500, so the alert can only go away if this button reads the
  // settings anew.
  await button('Retry').click();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('memory is freed one step at a time; a model that the backend keeps stays listed', async () => {
  const models = [{ id: 'tts', name: 'Speaker', device: 'cpu', vram_mb: 12.4, unloadable: true }];
  const made = answerRequests({
    'GET /model/loaded': () => ({ body: { models } }),
    'POST /model/unload/tts': () => ({ body: { success: false, reason: 'It is speaking' } }),
    'POST /system/flush-memory?unload_model=true'() {
      // Empties the very array that the loaded-models route answers with, so the next reading
      // finds no models.
      models.length = 0;
      return { body: { ram_after: 1.5, vram_after: 0, unloaded_model: true } };
    },
  });
  await show(MemoryManagement);
  await expect.element(page.getByText('cpu · 12 MB')).toBeVisible();
  // A file dialog may stay open for long.
  onTestFinished(beginAppActivity('saving'));
  // The saving activity begun above lasts until the test ends, and freeing memory must work all
  // the same.
  await button('Unload').click();
  await expect.element(page.getByText('It is speaking').first()).toBeVisible();
  await button('Unload all + clear caches').click();
  await expect.element(page.getByText('No models loaded')).toBeVisible();
  // With no model left there is nothing to unload, while clearing the caches alone stays possible.
  await expect.element(button('Unload all + clear caches')).toBeDisabled();
  await expect.element(button('Clear caches')).toBeEnabled();
  expect(made).toContain('POST /system/flush-memory?unload_model=true');
});

test('a resolution that could not be saved is sent again by the retry', async () => {
  const state = {
    encoder: 'software',
    max_resolution: 'original',
    resolutions: ['original', '720p'],
    hardware_encoders: [],
  };
  const sent: unknown[] = [];
  answerRequests({
    'GET /api/settings/video-export': { body: state },
    async 'PUT /api/settings/video-export'(request) {
      sent.push(await request.json());
      // The first attempt fails and the second succeeds, told apart by the number of bodies noted
      // so far.
      return sent.length === 1 ? { status: 500, body: {} } : { body: { ...state, max_resolution: '720p' } };
    },
  });
  await show(VideoExportSettings);
  const resolution = page.getByRole('combobox', { name: 'Highest resolution' });
  await resolution.click();
  await page.getByRole('option', { name: '720p' }).click();
  await button('Retry').click();
  await expect.element(resolution).toHaveTextContent('720p');
  // Unlike the retry of the compute device, this one sends the same change once more.
  expect(sent).toEqual([{ max_resolution: '720p' }, { max_resolution: '720p' }]);
});
