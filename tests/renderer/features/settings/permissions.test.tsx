import { QueryClientProvider } from '@tanstack/react-query';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PermissionsSettings } from '#page/features/settings/permissions/permissions-settings.tsx';
import { queryClient } from '#page/lib/api/query-client.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

test('a refused permission leads to the system’s settings, and shows when it was granted there', async () => {
  let accessibility: 'denied' | 'granted' = 'denied';
  const openSettings = vi.fn(async () => true);
  bridgeDouble({
    permissions: { getState: async () => ({ platform: 'darwin', microphone: 'prompt', accessibility }), openSettings },
  });
  await render(
    <QueryClientProvider client={queryClient}>
      <PermissionsSettings />
    </QueryClientProvider>,
  );
  await expect.element(page.getByText('Not asked yet')).toBeVisible();
  await page.getByRole('button', { name: 'Open system settings' }).click();
  expect(openSettings.mock.calls).toEqual([['accessibility']]);
  accessibility = 'granted';
  window.dispatchEvent(new Event('focus'));
  await expect.element(page.getByText('Allowed', { exact: true })).toBeVisible();
});
