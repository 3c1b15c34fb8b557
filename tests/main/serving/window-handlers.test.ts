import { expect, test, vi } from 'vitest';
import { permissionHandlers, windowHandlers } from '#main/serving/window-handlers.ts';
import type { Caller, ShellDesktop } from '#shell/port.ts';

const caller = {} as Caller;
const desktopWith = (microphone: ReturnType<ShellDesktop['microphone']>) => ({
  microphone: () => microphone,
  openUrl: vi.fn(async () => {}),
});

// On linux even 'granted' reads as unknown, so the reported state there must not be passed through
// as it is.
test.each([
  ['linux', 'granted', 'unknown'],
  ['darwin', 'not-determined', 'prompt'],
  ['win32', 'denied', 'denied'],
] as const)('microphone on %s: %s reads as %s', (platform, state, expected) => {
  const { getState } = permissionHandlers(desktopWith(state), platform)!;
  expect(getState!(caller)).toEqual({ platform, microphone: expected });
});

// An undefined address means that there is no settings page to open: the handler then answers
// false and must not call openUrl at all.
test.each([
  ['darwin', 'accessibility', 'x-apple.systempreferences:com.apple.preference.security?Privacy_Accessibility'],
  ['win32', 'microphone', 'ms-settings:privacy-microphone'],
  ['win32', 'accessibility', undefined],
  ['linux', 'microphone', undefined],
] as const)('settings on %s for the %s', async (platform, kind, address) => {
  const desktop = desktopWith('unknown');
  const { openSettings } = permissionHandlers(desktop, platform)!;
  expect(await openSettings!(caller, kind)).toBe(address !== undefined);
  expect(desktop.openUrl.mock.calls).toEqual(address === undefined ? [] : [[address]]);
});

test('the title bar acts on the window it belongs to', () => {
  let maximized = false;
  const window = {
    maximized: () => maximized,
    maximize: () => (maximized = true),
    unmaximize: () => (maximized = false),
  };
  const from = { window } as unknown as Caller;
  // Each toggle has to ask the window for its present state: from false it maximizes, from true it
  // restores.
  windowHandlers!.toggleMaximize!(from);
  expect(windowHandlers!.isMaximized!(from)).toBe(true);
  windowHandlers!.toggleMaximize!(from);
  expect(maximized).toBe(false);
});
