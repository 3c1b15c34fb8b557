/*
 * Mounts two hooks that have no markup of their own and watches them from outside: one through a
 * doubled host bridge, the other through the root element's font size.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { renderHook } from 'vitest-browser-react';
import { useScaleKeys } from '#page/app/effects/use-scale-keys.ts';
import { useWindowFullscreen } from '#page/lib/hooks/use-window-fullscreen.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

afterEach(() => vi.unstubAllGlobals());

test('a push about the full screen wins over the first answer that comes after it', async () => {
  const first = Promise.withResolvers<boolean>();
  const host = bridgeDouble({ app: { isFullScreen: () => first.promise } });
  const { result, act, unmount } = await renderHook(() => useWindowFullscreen());
  expect(result.current).toBe(false);
  await act(() => host.push('app:fullScreen', true));
  await act(async () => {
    first.resolve(false);
    // Awaited within act so that the late answer has been handled before the result is read.
    await first.promise;
  });
  expect(result.current).toBe(true);
  await unmount();
  expect(host.subscribers('app:fullScreen')).toBe(0);
});

test('the scale keys size the page, but not together with Alt', async () => {
  await renderHook(() => useScaleKeys());
  const size = () => document.documentElement.style.fontSize;
  await userEvent.keyboard('{Control>}={/Control}');
  expect(size()).toBe('110%');
  await userEvent.keyboard('{Control>}{Alt>}={/Alt}{/Control}');
  expect(size()).toBe('110%');
  // Meta serves as well as Control, and the step down starts from the 110% left by the keys above.
  await userEvent.keyboard('{Meta>}-{/Meta}');
  expect(size()).toBe('100%');
});
