/*
 * Checks the dictation settings and the component that passes them on to the host. The stubbed
 * backend keeps its preferences in one variable, which requests read and change, and the host is a
 * bridge double with two spies. The components are rendered without the studio around them,
 * directly on the shared query client, so cache and spies are cleared before each test.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DictationCleanupSettings } from '#page/features/dictation/settings/dictation-cleanup-settings.tsx';
import { ShortcutSettings } from '#page/features/dictation/settings/shortcut-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { changeDictation } from '#page/lib/dictation/dictation-selection.ts';
import { NativeDictationSync } from '#page/lib/dictation/native-shortcut.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';

const FIRST = 'CmdOrCtrl+Shift+Space';
/**
 * What the backend has stored. Tests read it to see what was saved and replace it to play a change
 * from elsewhere.
 */
let prefs: Record<string, unknown>;
let host: ReturnType<typeof bridgeDouble>;
/**
 * Confirms whichever key it is given; a test that needs a refusal overrides one call.
 */
const setShortcut = vi.fn(async (accelerator: string) => ({ accelerator, active: true }));
const syncPreferences = vi.fn(async () => ({ accelerator: FIRST, active: true }));

beforeEach(() => {
  // Forgets the calls of earlier tests but keeps the answers given above. The spies are shared,
  // and exact call counts depend on this.
  vi.clearAllMocks();
  queryClient.clear();
  prefs = { enabled: true, model_id: 'small', mode: 'toggle', prompt: 'Trieste' };
  // Both answers are functions, so they see the present preferences. Saving merges the sent fields
  // into the rest: a changed mode leaves the prompt alone.
  answerRequests({
    'GET /dictation/prefs': () => ({ body: prefs }),
    'POST /dictation/prefs': async (request) => ({
      body: (prefs = { ...prefs, ...((await request.json()) as object) }),
    }),
  });
  host = bridgeDouble({
    backend: { getStatus: async () => ({ stage: 'ready' }) as never },
    capture: { getShortcut: async () => ({ accelerator: FIRST, active: true }), setShortcut, syncPreferences },
  });
});
afterEach(() => vi.unstubAllGlobals());

const show = (children: ReactNode) =>
  render(<QueryClientProvider client={queryClient}>{children}</QueryClientProvider>);
const button = (name: string) => page.getByRole('button', { name });

test('the host hears how dictation is set, once for each change', async () => {
  await show(<NativeDictationSync />);
  await expect.poll(() => syncPreferences.mock.calls).toEqual([[{ enabled: true, mode: 'toggle' }]]);
  // The host is told only about enabled and mode. New names must therefore cause no call, even
  // when they are fetched afresh.
  prefs = { ...prefs, prompt: 'other' };
  await queryClient.refetchQueries();
  await changeDictation({ enabled: false });
  await expect.poll(() => syncPreferences.mock.calls.at(-1)).toEqual([{ enabled: false, mode: 'toggle' }]);
  // One call at the start and one for the switch to disabled; the changed prompt added none.
  expect(syncPreferences).toHaveBeenCalledTimes(2);
});

test('another key is recorded from the keyboard, and one that the system refuses is told', async () => {
  await show(<ShortcutSettings />);
  await expect.element(page.getByText('Press the shortcut once to test it')).toBeVisible();
  host.push('capture:shortcutPressed', FIRST);
  await expect.element(page.getByText('The shortcut works on this computer')).toBeVisible();

  await button('Record shortcut').click();
  // Shift and a letter are not enough for a shortcut, so the page asks for another key and goes on
  // recording.
  await userEvent.keyboard('{Shift}a');
  await expect.element(page.getByText(/^Add Ctrl/)).toBeVisible();
  await userEvent.keyboard('{Control>}{Shift>}d{/Shift}{/Control}');
  // Fails the first save only, so the retry meets the usual answer.
  setShortcut.mockRejectedValueOnce(new Error('Another program holds this key'));
  // While a key is recorded there is more than one such button; the last is the one that reaches
  // setShortcut.
  await button('Save').last().click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Another program holds this key');
  await button('Retry').click();
  // The retry sends the same key again without a new recording.
  expect(setShortcut.mock.calls).toEqual([['Ctrl+Shift+D'], ['Ctrl+Shift+D']]);
  // The press that was tested before counted for the old key, so the new one has to be tried as
  // well.
  await expect.element(page.getByText('Press the shortcut once to test it')).toBeVisible();

  await button('Record shortcut').click();
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Record shortcut')).toBeVisible();
});

test('mode and names reach the backend, and the mode the host', async () => {
  await show(<ShortcutSettings />);
  await button('Hold').click();
  await expect.element(button('Hold')).toHaveAttribute('aria-pressed', 'true');
  expect(syncPreferences).toHaveBeenCalledWith({ enabled: true, mode: 'hold' });
  const names = page.getByRole('textbox');
  // Only a blank is added to the stored 'Trieste'. It doesn't count as a change, so there is
  // nothing to save.
  await names.fill('Trieste ');
  await expect.element(button('Save')).toBeDisabled();
  await names.fill('Trieste, Calder ');
  await button('Save').click();
  // Disabled once more because the field now agrees with what is stored.
  await expect.element(button('Save')).toBeDisabled();
  expect(prefs).toMatchObject({ mode: 'hold', prompt: 'Trieste, Calder' });
});

test('a switch that can’t be saved stays as it was, and says so', async () => {
  // The stored switch is off and each attempt to change it fails, so it could show as on only if
  // the page ran ahead of the backend.
  answerRequests({
    'GET /api/settings/dictation-refinement': { body: { spoken_punctuation: false } },
    'PUT /api/settings/dictation-refinement': { status: 500 },
  });
  await show(<DictationCleanupSettings />);
  await page.getByRole('switch').click();
  await expect.element(page.getByText('Something went wrong')).toBeVisible();
  await expect.element(page.getByRole('switch')).not.toBeChecked();
});
