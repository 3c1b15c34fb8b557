/*
 * Walks through the first-run steps in front of the studio and checks what holds each one back:
 * system checks, model packs, privacy answers and the final entry. `FirstRun` wraps a plain
 * paragraph, so seeing 'The studio' means the way is free. Answers of the backend are faked per
 * test, and some read variables that the test changes midway to play a repaired network, finished
 * downloads or a backend that is back. Setup progress and cached answers are cleared before each
 * test, as either would carry over into the next.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { FirstRun } from '#page/app/first-run/first-run.tsx';
import { scenarios } from '#page/app/gate/dev/scenarios.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { subscribeBackendStatus } from '#page/lib/backend/status.ts';
import { forgetSetupProgress, setupWasCompleted, setupWasStarted } from '#page/lib/setup-progress.ts';
import type { AccountState } from '#shared/wire/account.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => {
  forgetSetupProgress();
  queryClient.clear();
});
afterEach(() => vi.unstubAllGlobals());

const backend = { getStatus: async () => scenarios['lost and found'][0] };
/** Requests wait for a backend that is known to answer. */
beforeAll(async () => {
  bridgeDouble({ backend });
  // Resolves with the first status reported; later reports change nothing, as a promise settles
  // once.
  await new Promise<void>((resolve) => void subscribeBackendStatus(resolve));
});

const frame = () => (
  <FirstRun inSettings={false}>
    <p>The studio</p>
  </FirstRun>
);
/**
 * Both pages are empty, so after the last step only the address tells where the user was sent.
 */
const show = () => showStudio({ pages: { '/': () => null, '/design': () => null }, frame });
/**
 * The exact match is needed because 'Enter studio' is also part of '4. Enter studio', the entry in
 * the list of steps.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const title = (name: string) => page.getByRole('heading', { level: 1, name });

test('each step waits for what the next ones need, and says what that is', async () => {
  // Both variables are read anew at each request, so changing one alters the next answer without
  // new fakes.
  let network = 'fail';
  let ready = false;
  bridgeDouble({
    backend,
    permissions: { getState: async () => ({ platform: 'linux', microphone: 'granted' }) },
    capture: { getShortcut: async () => ({ accelerator: 'CmdOrCtrl+Shift+Space', active: false }) },
  });
  answerRequests({
    'GET /setup/preflight': () => ({
      body: { ok: network !== 'fail', checks: [{ id: 'network', status: network, label: 'Model hub' }] },
    }),
    'GET /setup/status': () => ({
      body: ready
        ? { models_ready: true, missing: [] }
        : { models_ready: false, missing: [{ label: 'Kestrane' }, { label: 'Whisper' }] },
    }),
    'GET /media-tools/status': { body: { ready: true } },
    'GET /models': { body: { models: [] } },
    'GET /engines': { body: {} },
    'GET /dictation/prefs': { body: { enabled: false, model_id: 'small', mode: 'toggle' } },
  });
  const heard = vi.fn();
  window.addEventListener('ondrelle:first-sound', heard, { once: true });
  await show();

  await expect.element(title('Check system')).toHaveFocus();
  expect(setupWasStarted()).toBe(true);
  // The choice of a mirror is offered while the network check fails.
  await expect.element(page.getByRole('heading', { name: 'Hugging Face mirror' })).toBeVisible();
  await expect.element(button('Network')).toBeVisible();
  await expect.element(button('Continue')).toBeDisabled();
  // Changing the variable alone does nothing on the page; the failed check goes away after it is
  // asked for again.
  network = 'pass';
  await userEvent.click(button('Check again'));
  await expect.element(button('Network')).not.toBeInTheDocument();
  await userEvent.click(button('Continue'));

  await expect.element(title('Model packs')).toBeVisible();
  // The description joins the labels of the missing models, so it is also read out to those who
  // cannot see why the button is disabled.
  await expect.element(button('Continue')).toHaveAccessibleDescription('Still needed: Kestrane, Whisper');
  // The list of steps must not offer a way around the missing models.
  await expect.element(button('4. Enter studio')).toBeDisabled();
  // No button asks for a new check here, so the step has to notice by itself that the models have
  // arrived before the click can go through.
  ready = true;
  await userEvent.click(button('Continue'));

  // Also where nothing is asked.
  await expect.element(title('Privacy')).toBeVisible();
  await expect.element(page.getByText('Translator', { exact: true })).toBeVisible();
  await userEvent.click(button('Continue'));

  await expect.element(title('Enter studio')).toBeVisible();
  await expect.element(page.getByText('Microphone', { exact: true })).toBeVisible();
  await expect.element(button('Hold')).toBeEnabled();
  await userEvent.click(button('Enter studio'));
  await expect.element(page.getByText('The studio')).toBeVisible();
  expect(location.hash).toBe('#/design');
  // Entering marks the setup as completed and fires the event. The listener is removed after one
  // call, so the count shows that it fired, not that it fired a single time.
  expect([setupWasCompleted(), heard.mock.calls.length]).toEqual([true, 1]);
});

test('what is to be answered is asked once, and nobody goes on without all answers', async () => {
  // The PUT replaces this object and the GET returns it, so reading the consent again after the
  // answer gives `prompted: true`.
  let consent = { available: true, opted_in: false, prompted: false };
  const state = { available: true, accountEnabled: false, syncEnabled: false, prompted: false } as AccountState;
  // `get` goes on answering with `prompted: false`, so the step cannot depend on asking it again;
  // the result given here is what reports the question as answered.
  const setSwitches = vi.fn(async () => ({ ...state, prompted: true }));
  bridgeDouble({ backend, account: { get: async () => state, setSwitches } });
  answerRequests({
    'GET /setup/preflight': { body: { ok: true, checks: [] } },
    'GET /setup/status': { body: { models_ready: true } },
    'GET /media-tools/status': { body: { ready: true } },
    'GET /api/settings/analytics': () => ({ body: consent }),
    'PUT /api/settings/analytics': () => ({ body: (consent = { ...consent, prompted: true }) }),
  });
  await show();
  await userEvent.click(button('Continue'));
  await expect.element(title('Model packs')).toBeVisible();
  await userEvent.click(button('Continue'));
  await expect.element(title('Privacy')).toBeVisible();
  await expect.element(button('Continue')).toBeDisabled();
  await userEvent.click(button('Keep everything on this computer'));
  expect(setSwitches).toHaveBeenCalledWith({ accountEnabled: false, syncEnabled: false });
  // There are two questions, one on the account and one on analytics. After the first answer the
  // second still blocks the way, and declining both is enough to go on.
  await expect.element(button('Continue')).toBeDisabled();
  await userEvent.click(button('No thanks'));
  await userEvent.click(button('Continue'));
  await expect.element(title('Enter studio')).toBeVisible();
});

test('without an answer of the backend nobody is sent anywhere', async () => {
  let down = true;
  bridgeDouble({ backend });
  // While `down` is true the state of the setup is unknown, so neither the steps nor the studio
  // may appear, only a retry. Afterwards the empty body lacks `models_ready`, which counts as not
  // ready and leads to the first step.
  answerRequests({
    'GET /setup/status': () => (down ? { status: 404, body: { detail: 'Not Found' } } : { body: {} }),
    'GET /setup/preflight': { body: { ok: true, checks: [] } },
  });
  await show();
  const retry = button('Retry');
  await expect.element(retry).toBeEnabled();
  await expect.element(page.getByText('The studio')).not.toBeInTheDocument();
  down = false;
  await userEvent.click(retry);
  await expect.element(title('Check system')).toBeVisible();
});
