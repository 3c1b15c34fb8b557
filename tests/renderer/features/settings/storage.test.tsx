import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { MediaTools } from '#page/components/machine/media-tools.tsx';
import { DataDirectorySettings } from '#page/features/settings/storage/data-directory-settings.tsx';
import { ResetSettings } from '#page/features/settings/storage/reset-settings.tsx';
import { visibleStorageWarnings } from '#page/features/settings/storage/storage-report.ts';
import { StorageFolders } from '#page/features/settings/storage/storage-folders.tsx';
import { StorageUsage } from '#page/features/settings/storage/storage-usage.tsx';
import { uninstallBytes } from '#page/features/settings/storage/uninstall-bytes.ts';
import { UninstallSettings } from '#page/features/settings/storage/uninstall-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { localStore } from '#page/lib/storage/local-store.ts';
import { refusal, refusedPath } from '#shared/utils/known-failure.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import type { ResetScopeEntry, UninstallTarget } from '#shared/wire/maintenance.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { answerRequests } from '#tests/support/page/requests.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

beforeEach(() => queryClient.clear());
afterEach(() => vi.unstubAllGlobals());

test('a move shows its plan, then how far it is, and says truly how it ended', async () => {
  // Notices of failures are there twice: for the eye and for the ear.
  const notice = (text: string | RegExp) => expect.element(page.getByText(text).first()).toBeVisible();
  const plan = { source: '/home/ada/data', target: '/media/disk', size_bytes: 3 * 2 ** 30, file_count: 812 };
  const moves: PromiseWithResolvers<unknown>[] = [];
  const host = bridgeDouble({
    maintenance: {
      chooseDataDirectory: vi
        .fn()
        .mockRejectedValueOnce(refusal('target_not_empty'))
        .mockRejectedValueOnce(refusedPath('unsupported_entry', '/home/ada/data/pipe'))
        .mockImplementation(() => Promise.resolve({ ...plan, authorization: `${moves.length}` })),
      relocateDataDirectory: () => {
        moves.push(Promise.withResolvers());
        return moves.at(-1)!.promise as never;
      },
    },
  });
  let folder = plan.source;
  answerRequests({ 'GET /system/info': () => ({ body: { data_dir: folder } }) });
  await showStudio({ pages: { '/': () => null }, frame: DataDirectorySettings });
  await expect.element(page.getByText('/home/ada/data')).toBeVisible();
  const choose = page.getByRole('button', { name: 'Move…' });
  await choose.click();
  await notice('The chosen folder is not empty. Choose an empty one.');
  await choose.click();
  await notice(/^\/home\/ada\/data\/pipe in the data folder is neither a file nor a folder/);

  const dialog = page.getByRole('dialog');
  const confirm = dialog.getByRole('button', { name: 'Move folder' });
  await choose.click();
  await expect.element(dialog.getByText('3.00 GB · Files: 812')).toBeVisible();
  await confirm.click();
  await expect.element(dialog.getByText('Stopping the backend…')).toBeVisible();
  host.push('maintenance:relocationProgress', 'copying', 0.437);
  await expect.element(dialog.getByText('Copying and checking files…')).toBeVisible();
  await expect.element(dialog.getByText('43%')).toBeVisible();
  await expect.element(dialog.getByRole('button', { name: 'Cancel' })).toBeDisabled();
  moves[0]!.reject(refusal('rollback_incomplete'));
  await notice(/Do not delete either folder/);
  await expect.element(dialog).not.toBeInTheDocument();

  await choose.click();
  await confirm.click();
  folder = plan.target;
  moves[1]!.resolve({ path: plan.target, removed_source: false });
  await notice('The data folder is now /media/disk');
  await notice(/The old folder could not be removed/);
  await expect.element(page.getByText('/media/disk', { exact: true })).toBeVisible();
});

test('of several full disks the worst one speaks, beside what could not be measured', () => {
  const warning = (kind: string, severity = 'warning') => ({
    kind,
    severity,
    path: `/${kind}`,
    free_gb: 1,
    min_free_gb: 2,
    used_percent: 97,
  });
  const kinds = (...given: Parameters<typeof warning>[]) =>
    visibleStorageWarnings(given.map((one) => warning(...one))).map(({ kind }) => kind);
  expect(kinds(['low_disk'], ['volume_pressure', 'critical'], ['unreadable'])).toEqual([
    'volume_pressure',
    'unreadable',
  ]);
  expect(kinds(['volume_pressure'], ['low_disk'])).toEqual(['low_disk']);
  expect(visibleStorageWarnings(undefined)).toEqual([]);
});

test('temporary files are cleared after a question; what is left behind is no success', async () => {
  let errors = ['busy'];
  const report = (bytes: number) => ({
    volumes: [{ path: '/home', used_bytes: 96, total_bytes: 100, free_bytes: 4, used_percent: 96 }],
    categories: [{ id: 'temp', bytes, complete: true, path: '/home/ada/scratch' }],
  });
  answerRequests({
    'GET /api/settings/storage': { body: report(5 * 2 ** 20) },
    'GET /api/settings/storage?refresh=1': () => ({ body: report(errors.length) }),
    'POST /api/settings/storage/temp/clear': () => ({ body: { freed_bytes: 5 * 2 ** 20, errors } }),
  });
  await showStudio({ pages: { '/': () => null }, frame: StorageUsage });
  const clear = page.getByRole('button', { name: 'Clear' });
  await clear.click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(page.getByText('5.0 MB freed').query()).toBeNull();
  errors = [];
  await clear.click();
  await page.getByRole('button', { name: 'Confirm' }).click();
  await expect.element(page.getByText('5.0 MB freed')).toBeVisible();
  expect(page.getByRole('alert').query()).toBeNull();
});

const entry = (key: ResetScopeEntry['key'], size_bytes = 0): ResetScopeEntry => ({
  key,
  size_bytes,
  exists: true,
  shared: key === 'models',
  paths: [],
  needs_restart: true,
});

test('a reset of someone’s work says what it stops, asks for a word, and clears the page’s share too', async () => {
  const purgeReset = vi.fn(() =>
    Promise.resolve({ removed: [], failed: [], refused: [], freed_bytes: 0, restarted: true }),
  );
  bridgeDouble({
    books: { removeCopies: () => Promise.resolve() },
    maintenance: {
      scanReset: () => Promise.resolve([entry('ui_prefs'), entry('content', 2 ** 20), entry('models', 2 ** 30)]),
      purgeReset,
    },
  });
  const made = answerRequests({ 'DELETE /history': { body: {} }, 'GET /batch/jobs': { body: [{}] } });
  const reload = vi.fn();
  localStore.setItem('ondrelle.design.v1', '{}');
  await showStudio({ pages: { '/': () => null }, frame: () => <ResetSettings reload={reload} /> });
  await page.getByRole('radio', { name: 'Everything' }).click();
  await page.getByRole('button', { name: 'Choose single parts' }).click();
  await page.getByRole('checkbox', { name: 'Takes, dub history and transcriptions' }).click();
  await expect.element(page.getByRole('radio', { name: 'Everything' })).not.toBeChecked();
  await page.getByRole('checkbox', { name: 'Takes, dub history and transcriptions' }).click();
  await expect.element(page.getByRole('radio', { name: 'Everything' })).toBeChecked();
  await page.getByRole('button', { name: 'Reset', exact: true }).click();

  const confirm = page.getByRole('button', { name: 'Reset and free 1.00 GB' });
  await expect.element(confirm).toBeDisabled();
  await expect.element(page.getByText('1 task is still running and will be stopped.')).toBeVisible();
  await page.getByRole('textbox').fill(' Reset ');
  await confirm.click();
  await expect.poll(() => reload.mock.calls.length).toBe(1);
  expect(purgeReset).toHaveBeenCalledWith(['settings', 'content', 'engines', 'tools', 'models', 'caches', 'logs']);
  expect(localStore.getItem('ondrelle.design.v1')).toBeNull();
  // The database goes with the content.
  expect(made.filter((request) => !request.startsWith('GET'))).toEqual([]);
});

test('what an uninstall frees counts each folder once', () => {
  const target = (path: string, shared = false): UninstallTarget => ({
    key: 'env',
    path,
    shared,
    exists: true,
    size_bytes: 10,
  });
  const targets = [
    target('C:\\data\\'),
    target('C:/data'),
    target('C:/data/logs'),
    target('C:/data2'),
    target('/m', true),
  ];
  expect(uninstallBytes(targets, false)).toBe(20);
  expect(uninstallBytes(targets, true)).toBe(30);
});

test('with another computer’s backend nothing is offered that works on this one alone, and the page says why', async () => {
  const remote = { stage: 'ready', baseUrl: '', port: 1, managed: false, remote: true, elapsedMs: 0, logTail: [] };
  bridgeDouble({ backend: { getStatus: () => Promise.resolve(remote as BackendStatus) } });
  answerRequests({
    'GET /system/info': { body: { data_dir: '/srv/data' } },
    'GET /api/settings/storage': { body: { volumes: [], categories: [] } },
    'GET /api/settings/storage/models-dir': { body: { configured: '/srv/models' } },
    'GET /media-tools/status': { body: { ready: true, tools: { ffmpeg: { ok: true, own: false } } } },
  });
  const frame = () => (
    <>
      <StorageFolders />
      <StorageUsage />
      <ResetSettings />
      <UninstallSettings />
      <MediaTools />
    </>
  );
  await showStudio({ pages: { '/': () => null }, frame });
  for (const reason of [
    'Move its data there',
    'Choose the folder for its models there',
    'What the backend keeps on the other computer',
    'Only the interface settings can be reset here',
    'Use this computer again to delete what is stored here',
    'Choose other files for FFmpeg and FFprobe there',
  ])
    await expect.element(page.getByText(reason)).toBeVisible();
  await expect.element(page.getByText('/srv/models')).toBeVisible();
  for (const name of ['Move…', 'Choose folder', 'Choose file', 'Delete all data'])
    expect(page.getByRole('button', { name }).query()).toBeNull();
});
