import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { scenarios } from '#page/app/gate/dev/scenarios.ts';
import { SetupProgressCard } from '#page/app/gate/setup/progress-card.tsx';
import { SetupLocation } from '#page/app/gate/setup/setup-location.tsx';
import { SetupConnectionCheck, SetupLogButton } from '#page/app/gate/setup/setup-support.tsx';
import { setupConnectionError, setupNeedsHelp } from '#page/app/gate/setup/setup-trouble.ts';
import { SetupUpdateNotice } from '#page/app/gate/setup/update-notice.tsx';
import type { BackendStatus, SetupProgress } from '#shared/wire/backend.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { GIB } from '#shared/utils/sizes.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

/**
 * Takes the second and the fourth status of the installation and skips the others.
 */
const [, downloading, , verifying] = scenarios.installing;

test('the bar never says more than is known', async () => {
  const card = (status: BackendStatus) => (
    <SetupProgressCard status={status} label="Installing" seconds={94} cancelling={false} onCancel={() => {}} />
  );
  // Lays single fields over the progress of the scenario. A field given as `undefined` overwrites
  // the one below it, which is how a total or a package is taken away; the cast is there because
  // the type would not allow that.
  const withProgress = (progress: Partial<SetupProgress>) =>
    card({ ...downloading, setupProgress: { ...downloading.setupProgress, ...progress } as SetupProgress });
  const bar = page.getByRole('progressbar');
  // Reads the page once without retrying, so it is called after an awaited expectation has seen
  // the new render.
  const current = () => document.querySelector('[aria-current=step]')?.textContent;

  const now = Date.now();
  // The figures agree with each other: 1.4 of 3.3 GB is about 42%, and the remaining 1.9 GB at 24
  // MB/s take about 80 seconds. The fresh time stamp is what allows a speed and a time left to be
  // shown.
  const { rerender } = await render(withProgress({ transferUpdatedAt: now }));
  await expect.element(bar).toHaveAttribute('aria-valuenow', '42');
  await expect.element(page.getByText('42% · 1.4 GB / ~3.3 GB')).toBeVisible();
  await expect.element(page.getByText('24 MB/s · about 1:21 left')).toBeVisible();
  expect(current()).toContain('torch 2.8.0');

  // With the last data 15 seconds old the speed says nothing about the end any more, so the time
  // left goes. The share and the bytes stay, because they are still true.
  await rerender(withProgress({ transferUpdatedAt: now - 15_000 }));
  await expect.element(page.getByText(/left/)).not.toBeInTheDocument();
  await expect.element(page.getByText('42% · 1.4 GB / ~3.3 GB')).toBeVisible();

  // Without a total there is no share to show. The bar goes away instead of standing at some
  // made-up value.
  await rerender(withProgress({ totalBytes: undefined }));
  await expect.element(bar).not.toBeInTheDocument();

  // By bytes the bar would stand near a third, 1 GiB of about 3.3 GB. The flag outranks the sum,
  // and the estimated total disappears since it turned out too high.
  await rerender(withProgress({ downloadsComplete: true, downloadedBytes: GIB, activePackage: undefined }));
  await expect.element(bar).toHaveAttribute('aria-valuenow', '100');
  await expect.element(page.getByText(/~3\.3 GB/)).not.toBeInTheDocument();
  expect(current()).toContain('Downloads complete');

  await rerender(card(verifying));
  await expect.element(bar).not.toBeInTheDocument();
  expect(current()).toContain('Checking the installation…');
});

test('help is offered once an install has failed', () => {
  const [offered] = scenarios['setup offered'];
  // A bad line in the log is not yet a failure: without a `message` neither help nor a connection
  // error is reported.
  const cut = { ...offered, logTail: ['error: CONNECTION RESET by peer'] };
  expect([setupNeedsHelp(cut), setupConnectionError(cut)]).toEqual([false, false]);
  // The message makes it a failure but doesn't mention a connection. That part has to be read from
  // the log line, whose capitals must not matter.
  const failed = { ...cut, message: 'The install failed' };
  expect([setupNeedsHelp(failed), setupConnectionError(failed)]).toEqual([true, true]);
});

test('the setup log is saved as a file, and a check of the connection says how fast it is or why there is none', async () => {
  const saveData = vi.fn(async () => ({ canceled: false, path: '/home/mara/ondrelle-setup.log' }));
  // One answer for each press below, in this order: a success, a result without a host, and a call
  // that fails.
  const checkSetupConnection = vi
    .fn()
    .mockResolvedValueOnce({ status: 'ok', host: 'files.example.org', bytesPerSecond: 1_536_000, checkedAt: 1 })
    .mockResolvedValueOnce({ status: 'unavailable', checkedAt: 2 })
    .mockRejectedValueOnce(new Error('No answer'));
  bridgeDouble({
    backend: { getSetupDiagnostics: async () => 'Ondrelle setup – 42 %', checkSetupConnection },
    files: { saveData },
  });
  const { rerender } = await render(
    <>
      <SetupLogButton />
      <SetupConnectionCheck status={downloading} />
    </>,
  );
  await userEvent.click(page.getByRole('button', { name: 'Save setup log' }));
  // The log is first fetched over the bridge and then saved, so the call comes some time after the
  // click.
  await expect.poll(() => saveData).toHaveBeenCalledOnce();
  // The mock is declared without parameters, so its recorded arguments have to be typed by hand.
  const [{ data, suggestedName }] = saveData.mock.calls[0] as unknown as [{ data: ArrayBuffer; suggestedName: string }];
  expect([new TextDecoder().decode(data), suggestedName]).toEqual(['Ondrelle setup – 42 %', 'ondrelle-setup.log']);

  const check = page.getByRole('button', { name: 'Check connection' });
  // 1,536,000 bytes per second divided by 1024 is 1500 KB/s. The second answer names no host, and
  // so says that there is nothing to check.
  for (const answer of ['files.example.org answered at 1500 KB/s', /nothing to check yet/]) {
    await userEvent.click(check);
    await expect.element(page.getByText(answer)).toBeVisible();
  }
  await userEvent.click(check);
  await expect.element(page.getByRole('alert')).toBeVisible();
  // A failed check must leave the button usable for another try.
  await expect.element(check).toBeEnabled();

  await rerender(<SetupConnectionCheck status={scenarios['setup offered'][0]} />);
  await expect.element(check).toBeDisabled();
  await expect.element(page.getByText(/nothing to check yet/)).toBeVisible();
});

test('a folder that is too small, or leaves no room for voices, says so before anything is downloaded', async () => {
  const [offered] = scenarios['setup offered'];
  // Only the free space varies; the space that setup needs, 14 GiB, stays that of the scenario.
  const room = (runtimeFreeGib: number) => (
    <SetupLocation status={{ ...offered, runtimeFreeGib }} disabled={false} onChange={undefined} onReset={() => {}} />
  );
  const warning = page.getByText(/Leave room for voice models/);
  // After setup 20 GiB leave 6 and bring the warning, while 22 leave 8 and don't. With 10 GiB
  // setup itself doesn't fit, so only that shortage is shown and the advice about voice models
  // stays away.
  const { rerender } = await render(room(20));
  await expect.element(warning).toBeVisible();
  await rerender(room(22));
  await expect.element(warning).not.toBeInTheDocument();
  await rerender(room(10));
  await expect.element(page.getByText('10 GiB free, 14 GiB needed')).toHaveClass('text-warning-foreground');
  await expect.element(warning).not.toBeInTheDocument();
});

test('a newer version is offered before the download, by what the host said last', async () => {
  const state = (more: Partial<UpdateState>): UpdateState => ({
    status: 'available',
    currentVersion: '1.4.0',
    availableVersion: '1.5.0',
    progress: 0,
    ...more,
  });
  // Held open so that the pushed state can arrive before the answer to the first question.
  const first = Promise.withResolvers<UpdateState>();
  const host = bridgeDouble({
    updates: { getState: () => first.promise, download: vi.fn(async () => state({})) },
  });
  await render(<SetupUpdateNotice />);
  host.push('updates:state', state({}));
  // The late answer knows of no new version. It was overtaken by the push and must not replace it.
  first.resolve(state({ availableVersion: undefined }));
  await expect.element(page.getByText('Ondrelle 1.5.0 is available')).toBeVisible();
  await userEvent.click(page.getByRole('button', { name: 'Download' }));
  expect(host.bridge.updates.download).toHaveBeenCalledOnce();
  // 41.6 is rounded to 42. The button has to go as well, so that a running download can't be
  // started again.
  host.push('updates:state', state({ status: 'downloading', progress: 41.6 }));
  await expect.element(page.getByText('Downloading update: 42%')).toBeVisible();
  await expect.element(page.getByRole('button')).not.toBeInTheDocument();
  host.push('updates:state', state({ status: 'idle' }));
  await expect.element(page.getByRole('status')).not.toBeInTheDocument();
});
