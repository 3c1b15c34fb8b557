/*
 * Tests the self-check and what can be done with its result: following a finding to its settings,
 * copying the findings and saving a bundle. HTTP answers play the backend, and the bridge double
 * plays the desktop host, which also tells the page in what state the backend is. The last test
 * pushes new states through it to lead the same button down three ways.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { AboutSettings } from '#page/features/settings/about/about-settings.tsx';
import { DiagnosticsSettings } from '#page/features/settings/about/diagnostics-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
// The clipboard spy sits on an object and is not a stubbed global, so it needs a restore of its
// own.
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

const status = { stage: 'ready', port: 3900, logTail: [], remote: false };
/**
 * The detail holds a home folder, shown in full on the page but copied as "~".
 */
const disk = { id: 'disk', status: 'fail', label: 'Disk', detail: 'Full: /home/ada/data', hint: 'Make room' };
/**
 * Its second check carries the user's name inside a machine name, which has to be blotted out in
 * the copy.
 */
const report = {
  app_version: '1.2.3',
  platform: 'linux',
  checks: [disk, { id: 'last_run', status: 'warn', label: 'Last run', detail: 'Ended on ada-pc' }],
  summary: { passed: 0, warnings: 1, failures: 1, ok: false },
};

test('findings lead to their remedy, are copied without what is private, and outlast a check that fails', async () => {
  // findSecrets finds none, so what is blotted out below has to be recognised in another way.
  bridgeDouble({ backend: { getStatus: () => Promise.resolve(status as never), findSecrets: async () => [] } });
  let reachable = true;
  answerRequests({
    'GET /system/diagnose': () => (reachable ? { body: report } : { status: 500, body: { detail: 'No thread left' } }),
  });
  // Replaces the writing, so the real clipboard is left alone and the text can be read from the
  // calls.
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await showStudio({ pages: { '/settings/storage': () => null }, frame: DiagnosticsSettings });
  // The self-check hasn't been started by its own button; the copying has to work all the same.
  await page.getByRole('button', { name: 'Copy diagnostics' }).click();
  await expect.element(page.getByText('1 check failed.')).toBeVisible();
  // Polled, because the text can be put together only once the report has arrived.
  await expect
    .poll(() => copied.mock.calls[0]?.[0])
    .toBe(
      [
        'Ondrelle diagnostics - v1.2.3 on linux',
        '',
        '[FAIL] Disk: Full: ~/data',
        '       hint: Make room',
        '[WARN] Last run: Ended on ***REDACTED***-pc',
        '',
        '0 ok, 1 warning(s), 1 failure(s)',
      ].join('\n'),
    );
  // Just one link for two findings: the disk leads to the storage settings, the last run has no
  // place to go.
  expect(
    page
      .getByRole('link')
      .elements()
      .map((link) => (link as HTMLAnchorElement).hash),
  ).toEqual(['#/settings/storage']);

  reachable = false;
  await page.getByRole('button', { name: 'Run self-check' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The self-check could not run.');
  // The failed check puts its alert beside the earlier findings and doesn't clear them.
  await expect.element(page.getByText('Full: /home/ada/data')).toBeVisible();
});

test('warnings are no good health, and a finding without a known name has failed', async () => {
  // Only the checks change; the summary still claims one failure. The expected sentences therefore
  // rest on counting the checks themselves.
  let checks: object[] = [{ ...disk, status: 'warn' }];
  answerRequests({ 'GET /system/diagnose': () => ({ body: { ...report, checks } }) });
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await showStudio({ pages: { '/': () => null }, frame: DiagnosticsSettings });
  const check = page.getByRole('button', { name: 'Run self-check' });
  await check.click();
  await expect.element(page.getByRole('status')).toHaveTextContent('Nothing failed, but 1 check needs a look.');
  // The page doesn't know this status, and it must not pass for good: it counts and is shown as
  // failed.
  checks = [{ ...disk, status: 'skip' }];
  await check.click();
  await expect.element(page.getByRole('status')).toHaveTextContent('1 check failed.');
  // Label and badge stand in one heading, so their texts join without a blank.
  await expect.element(page.getByRole('heading', { name: 'Disk' })).toHaveTextContent('DiskFailed');
  await page.getByRole('button', { name: 'Copy diagnostics' }).click();
  await expect.poll(() => copied.mock.calls[0]?.[0]).toContain('[FAIL] Disk');
});

test('a bundle is shown in its folder, unless it lies on another machine or only the host can tell anything', async () => {
  const reveal = vi.fn(() => Promise.resolve());
  const saveData = vi.fn(async () => ({ canceled: true }) as const);
  // Kept for its push, which sends the page a new backend status while it is shown. The setup text
  // is there for the case in which the backend can't be asked.
  const host = bridgeDouble({
    backend: { getStatus: () => Promise.resolve(status as never), getSetupDiagnostics: async () => 'Crashed' },
    files: { revealPath: reveal, saveData },
  });
  answerRequests({
    'GET /system/info': { status: 500 },
    'POST /system/diagnostic-bundle': { body: { filename: 'report.txt', path: '/data/report.txt' } },
  });
  // Puts both parts into one component, because the studio takes a single frame.
  const Both = () => (
    <>
      <AboutSettings />
      <DiagnosticsSettings />
    </>
  );
  await showStudio({ pages: { '/': () => null }, frame: Both });
  // What can't be known isn't waited for.
  await expect.element(page.getByText('unknown').first()).toBeVisible();
  const save = page.getByRole('button', { name: 'Save diagnostics' });
  await save.click();
  await expect.poll(() => reveal.mock.calls).toEqual([['/data/report.txt']]);
  // With a remote backend the path means nothing to the local file manager, so it is shown as text
  // and the count of reveals stays at one.
  host.push('backend:status', { ...status, remote: true } as never);
  await save.click();
  await expect.element(page.getByText('/data/report.txt').first()).toBeVisible();
  expect(reveal).toHaveBeenCalledOnce();
  // A crashed backend can't write a bundle, so the host has to offer the saving itself, through
  // saveData.
  host.push('backend:status', { ...status, stage: 'crashed' } as never);
  await save.click();
  await expect.poll(() => saveData).toHaveBeenCalledOnce();
});
