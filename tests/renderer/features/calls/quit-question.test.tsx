/*
 * Checks when a request to flush before quitting brings up the question about a running call. The
 * dialog needs both flags of the message to be false and a call that goes on.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { QuitQuestion } from '#page/features/calls/quit-question.tsx';
import { tr } from '#page/i18n/index.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

test('a quit waits for an answer while a call goes on, and neither a restart that has asked nor a signal does', async () => {
  const host = bridgeDouble({});
  const { rerender } = await render(<QuitQuestion callGoesOn={false} />);
  const dialog = page.getByRole('dialog', { name: tr('calls.quit_title') });
  // Sent before any call goes on, so it must not ask, not even once the call begins.
  host.push('app:flush-persistence', false, false);
  await rerender(<QuitQuestion callGoesOn />);
  host.push('app:flush-persistence', true, false);
  host.push('app:flush-persistence', false, true);
  await expect.element(dialog).not.toBeInTheDocument();
  host.push('app:flush-persistence', false, false);
  await dialog.getByRole('button', { name: tr('app.quit_anyway') }).click();
  // Once in all, so none of the earlier messages closed the window.
  expect(host.bridge.window.close).toHaveBeenCalledOnce();
});
