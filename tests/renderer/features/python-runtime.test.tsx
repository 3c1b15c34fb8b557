/*
 * Walks through running the backend on a Python already on the machine, with the desktop bridge
 * replaced by a double. The first test goes the whole way from search over repair to use and back;
 * the second takes the ways that end early. Each step hands on a token from the answer before it,
 * and the double's selection is what the settings read back as the Python in use.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ExistingPythonSettings } from '#page/features/python-runtime/existing-python-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { refusal } from '#shared/utils/known-failure.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

// What the bridge answers may be cached in this shared client, so each test starts with an empty
// one.
beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

/**
 * Also the accessible name of the button that offers this Python among those found.
 */
const PATH = '/opt/python/bin/python3';
const button = (name: string) => page.getByRole('button', { name, exact: true });
const show = (onlyWhenSelected = false) =>
  render(
    <QueryClientProvider client={queryClient}>
      <ExistingPythonSettings onlyWhenSelected={onlyWhenSelected} />
    </QueryClientProvider>,
  );

test('a Python is found, gets what it lacks once that is agreed to, is used, and left again', async () => {
  // Set by confirming, cleared by going back, and read on each call of getPythonRuntime, so the
  // page sees a change only when it asks again.
  let selection: { pythonPath: string } | null = null;
  const lacking = { ok: false, pythonPath: PATH, missingModules: ['torch'] };
  const repairPlan = { interpreter: PATH, packages: ['torch==2.8.0'] };
  // The first installing fails and brings a new plan with token r2; the second succeeds and brings
  // t2 for the confirmation.
  const installPythonRepair = vi
    .fn()
    .mockResolvedValueOnce({ ...lacking, installed: false, repairPlan, repairToken: 'r2', outputTail: 'No space left' })
    .mockResolvedValueOnce({ ok: true, pythonPath: PATH, installed: true, token: 't2' });
  bridgeDouble({
    backend: {
      getPythonRuntime: async () => ({ selection, overrideActive: false, pythonRuns: true }),
      // A partial search still offers what it found, next to the notice about the folder it could
      // not enter.
      discoverPythonRuntimes: async () => ({
        candidates: [{ pythonPath: PATH, source: 'system', version: '3.12.4' }],
        warnings: [{ path: '/root', reason: 'permission_denied' }],
        partial: true,
        scannedRoots: [],
      }),
      // The chosen Python works but lacks a module, so it leads to the review of packages before
      // it can be used.
      useDiscoveredPythonRuntime: async () => ({ ...lacking, repairPlan, token: 't1' }),
      // r1 is the token the first installing has to send back.
      planPythonRepair: async () => ({ ...lacking, repairPlan, repairToken: 'r1' }),
      installPythonRepair,
      async confirmPythonRuntime() {
        selection = { pythonPath: PATH };
        return { ok: true, pythonPath: PATH, version: '3.12.4' };
      },
      async useManagedPython() {
        selection = null;
        return { ok: true };
      },
    },
  });
  await show();
  await userEvent.click(button('Search'));
  await expect.element(page.getByText(/Some folders could not be read/)).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: PATH }));
  await expect.element(page.getByText('Packages are missing: torch')).toBeVisible();

  await userEvent.click(button('Review missing packages'));
  const install = button('Install packages');
  // Nothing is installed before the box is ticked.
  await expect.element(install).toBeDisabled();
  await userEvent.click(page.getByRole('checkbox'));
  await userEvent.click(install);
  await expect.element(page.getByText('No space left')).toBeVisible();
  // The new plan is another one: it is agreed to anew.
  await expect.element(install).toBeDisabled();
  await userEvent.click(page.getByRole('checkbox'));
  await userEvent.click(install);
  // Only token and packages of each call are compared. The packages are the same both times, so r1
  // followed by r2 shows that the second call took its token from the failed answer.
  expect(installPythonRepair.mock.calls.map(([{ token, packages }]) => [token, packages])).toEqual([
    ['r1', ['torch==2.8.0']],
    ['r2', ['torch==2.8.0']],
  ]);

  await userEvent.click(button('Use this Python'));
  await expect.element(page.getByText('Python 3.12.4 is in use. The backend restarts.')).toBeVisible();
  // The badge depends on the selection that confirming has set, and goes once useManagedPython has
  // set it back to null.
  await expect.element(page.getByText('Valid')).toBeVisible();
  await userEvent.click(button('Use Ondrelle’s own'));
  await expect.element(page.getByText('Valid')).not.toBeInTheDocument();
});

test('a refusal says what to do, and a closed dialog changes nothing', async () => {
  // One answer for each click on the file button, in order: a closed dialog, a Python that is too
  // old, and a good one whose confirmation is then refused.
  const choosePythonRuntime = vi
    .fn()
    .mockResolvedValueOnce({ ok: false, canceled: true })
    .mockResolvedValueOnce({ ok: false, pythonPath: PATH, detail: 'python_version_unsupported', token: 't' })
    .mockResolvedValueOnce({ ok: true, pythonPath: PATH, token: 'old' });
  bridgeDouble({
    backend: {
      // A Python is already selected here, and the override brings up the notice about the start
      // command.
      getPythonRuntime: async () => ({ selection: { pythonPath: PATH }, overrideActive: true, pythonRuns: true }),
      choosePythonRuntime,
      // The rejection carries a known code, which the page has to turn into the sentence expected
      // at the end.
      confirmPythonRuntime: () => Promise.reject(refusal('python_confirmation_expired')),
    },
  });
  await show(true);
  await expect.element(page.getByText('Start command set from outside')).toBeVisible();
  await userEvent.click(button('Choose file'));
  // Enabled again means the closed dialog has been dealt with; only then does the missing second
  // button prove anything.
  await expect.element(button('Choose file')).toBeEnabled();
  await expect.element(button('Choose another')).not.toBeInTheDocument();
  await userEvent.click(button('Choose file'));
  await expect.element(page.getByText('This Python cannot be used: It is older than version 3.11.')).toBeVisible();
  // This answer has a token too, so it is ok: false that must keep the button away.
  await expect.element(button('Use this Python')).not.toBeInTheDocument();
  await userEvent.click(button('Choose file'));
  await userEvent.click(button('Use this Python'));
  await expect.element(page.getByText('This Python must be checked again. Choose it once more.')).toBeVisible();
});
