/*
 * Shows the storage settings while the backend goes from unknown to crashed, and checks which
 * controls are left. The bridge double answers the two scans and lets the test push the status
 * itself.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { settingsPages } from '#page/app/settings/pages.ts';
import { loadSections } from '#page/app/settings/sections.tsx';
import { bridgeDouble } from '#tests/support/page/bridge.ts';
import { showStudio } from '#tests/support/page/studio.tsx';

afterEach(() => vi.unstubAllGlobals());

test('while the backend is gone, a page of its settings says so once and keeps what is of use without it', async () => {
  const settings = { key: 'settings', paths: [], size_bytes: 2048, exists: true, shared: false, needs_restart: true };
  const data = { key: 'data', path: '/home/jane/.kestrane', size_bytes: 4096, exists: true, shared: false };
  const host = bridgeDouble({
    maintenance: {
      scanReset: () => Promise.resolve([settings] as never),
      scanUninstall: () => Promise.resolve([data] as never),
    },
  });
  const Storage = await loadSections(settingsPages.find(({ to }) => to === '/settings/storage')!);
  // Not awaited yet: the crash is to be reported while the page is still being shown.
  const shown = showStudio({ pages: { '/': () => null }, frame: () => <Storage /> });
  // A status pushed before anything has subscribed would reach nobody.
  await expect.poll(() => host.subscribers('backend:status')).toBeGreaterThan(0);
  host.push('backend:status', { stage: 'crashed', port: 3900, logTail: [] } as never);
  await shown;
  // The locator has to match a single element, so a notice shown twice would fail here.
  await expect.element(page.getByText('The speech backend stopped unexpectedly')).toBeVisible();
  await expect.element(page.getByRole('radio', { name: 'Interface settings' })).toBeVisible();
  // Without exact, the name would also match "Interface settings".
  await expect.element(page.getByRole('radio', { name: 'Settings', exact: true })).toBeEnabled();
  await expect.element(page.getByRole('button', { name: 'Delete all data' })).toBeEnabled();
  // query() looks once without waiting, which is enough after the checks above have seen the page
  // settle.
  expect(page.getByRole('button', { name: 'Choose folder' }).query()).toBeNull();
});
