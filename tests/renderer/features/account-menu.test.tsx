/*
 * Walks the account menu through one sign-in by pushing states as the host would. The menu reads a
 * first state, then follows the channel account:state; the stubbed signIn changes nothing by
 * itself, so each step on screen comes from a push.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { AccountMenu } from '#page/features/account/account-menu.tsx';
import type { AccountState } from '#shared/wire/account.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

test('the corner offers an account only to who wants one, and tells how a sign-in went', async () => {
  // Each call gives a full state, so whatever isn't named falls back to its default: the notice of
  // failure also ends signingIn.
  const state = (more: Partial<AccountState> = {}) =>
    ({
      available: true,
      accountEnabled: true,
      signedIn: false,
      signingIn: false,
      notice: null,
      ...more,
    }) as AccountState;
  const signIn = vi.fn<() => Promise<void>>(async () => {});
  const host = bridgeDouble({ account: { get: async () => state({ accountEnabled: false }), signIn } });
  const { container } = await render(
    <KitProvider>
      <AccountMenu />
      <Toaster />
    </KitProvider>,
  );
  // A state pushed before the menu listens would be lost, so the test waits for the subscription.
  await expect.poll(() => host.subscribers('account:state')).toBe(1);
  expect(container.querySelector('button')).toBeNull();

  host.push('account:state', state());
  await userEvent.click(page.getByRole('button', { name: 'Sign in' }));
  expect(signIn).toHaveBeenCalledOnce();
  host.push('account:state', state({ signingIn: true }));
  await expect.element(page.getByRole('button', { name: 'Continue in your browser…' })).toBeDisabled();
  host.push('account:state', state({ notice: 'sign_in_failed' }));
  // The text may stand in more than one place, so the first one is enough.
  await expect.element(page.getByText('Signing in was cancelled or failed. Try again.').first()).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Sign in' })).toBeEnabled();
});
