/*
 * Pushes the host's request to save before leaving while saving fails, and checks that "Quit
 * anyway" carries out the latest request: `install` for a restart, closing the window for a quit.
 * Each row first gives up a restart, so the second one would fail if that earlier request were
 * still remembered.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { SaveTrouble } from '#page/app/notices/save-trouble.tsx';
import { saveNow } from '#page/lib/storage/page-storage.ts';
import { saveTroubleStore } from '#page/lib/storage/save-trouble.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

vi.mock('#page/lib/storage/page-storage.ts', { spy: true });

test.each([
  ['a restart', true],
  ['a quit, also after a restart that was given up,', false],
])('%s goes on as such after “Quit anyway”', async (_, restarts) => {
  vi.mocked(saveNow).mockResolvedValue(false);
  // The first `true` is the new state. The second replaces the old state instead of merging.
  saveTroubleStore.setState(true, true);
  const install = vi.fn(async () => {});
  const host = bridgeDouble({ updates: { install } });
  await render(<SaveTrouble />);
  const dialog = page.getByRole('dialog');
  host.push('app:flush-persistence', true);
  await dialog.getByRole('button', { name: 'Stay' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  host.push('app:flush-persistence', restarts);
  await dialog.getByRole('button', { name: 'Quit anyway' }).click();
  await vi.waitFor(() => expect(install).toHaveBeenCalledTimes(restarts ? 1 : 0));
  expect(host.bridge.window.close).toHaveBeenCalledTimes(restarts ? 0 : 1);
});
