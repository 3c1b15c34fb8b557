/*
 * Runs useAccount against a double of the host and follows its state from the first read, through
 * pushed changes, to what the host reports after a change. It also covers a page with no host and
 * a host without accounts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useAccount } from '#page/lib/account/use-account.ts';
import type { AccountState } from '#shared/wire/account.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

const account = (more: Partial<AccountState>) => ({ available: true, signedIn: false, ...more }) as AccountState;

test('the page follows the host’s account, and shows what a refused change left', async () => {
  // get keeps answering signed out with sync off, so a state that differs from this must have come
  // from a push.
  const host = bridgeDouble({
    account: {
      get: vi.fn(() => Promise.resolve(account({ syncEnabled: false }))),
      updateProfile: () => Promise.reject(new Error('Account request failed (422)')),
    },
  });
  const { result, unmount } = await renderHook(useAccount);
  expect(result.current.supported).toBe(true);
  await expect.poll(() => result.current.state).toEqual(account({ syncEnabled: false }));
  host.push('account:state', account({ signedIn: true, syncEnabled: true }));
  await expect.poll(() => result.current.state?.signedIn).toBe(true);

  // The refresh must leave the pushed sign-in standing, although get would still say signed out.
  await result.current.refresh();
  expect(result.current.state?.signedIn).toBe(true);
  await result.current.setSwitches({ syncEnabled: true });
  // The push had set sync on, so false here means that the host's answer replaced it.
  await expect.poll(() => result.current.state?.syncEnabled).toBe(false);
  await expect(result.current.updateProfile({ display_name: 'Ada' })).rejects.toThrow('422');
  await unmount();
  // Unmounting has to take the listener off the host.
  expect(host.subscribers('account:state')).toBe(0);
});

test('without a host, or without accounts in it, there is no state and nothing fails', async () => {
  const alone = await renderHook(useAccount);
  expect(alone.result.current).toMatchObject({ supported: false, state: undefined });
  // Both calls must resolve without a host; a rejection would fail the test here.
  await Promise.all([alone.result.current.signIn(), alone.result.current.setSwitches({ syncEnabled: true })]);

  bridgeDouble();
  const { result } = await renderHook(useAccount);
  await result.current.setSwitches({ syncEnabled: true });
  expect(result.current).toMatchObject({ supported: true, state: undefined });
});
