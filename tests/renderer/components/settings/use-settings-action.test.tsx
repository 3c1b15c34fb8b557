/*
 * Drives the hook through overlapping, failing and unannounced work, and reads busy, saved and
 * error after each step. Every change runs inside act, so that result.current is up to date when
 * it is read.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { useSettingsAction } from '#page/components/settings/use-settings-action.ts';

test('one piece of work at a time; a failure stays until it is cleared by who has seen it', async () => {
  const { result, act } = await renderHook(() => useSettingsAction());
  const first = Promise.withResolvers<void>();
  const dropped = vi.fn();
  await act(async () => {
    // Not awaited, because it ends only when first is resolved below; the second run therefore
    // meets a busy hook and its work is never called.
    void result.current.run(() => first.promise);
    await result.current.run(dropped);
  });
  expect(dropped).not.toHaveBeenCalled();
  expect(result.current).toMatchObject({ busy: true, saved: false });
  await act(async () => first.resolve());
  expect(result.current).toMatchObject({ busy: false, saved: true });

  // This clearError comes from a render without a failure, so calling it later must not wipe out
  // an error its holder never saw.
  const { clearError: clearNothing } = result.current;
  await act(() => result.current.run(() => Promise.reject(new Error('Full'))));
  await act(async () => clearNothing());
  expect(result.current).toMatchObject({ error: true, saved: false });
  await act(async () => result.current.clearError());
  expect(result.current.error).toBe(false);

  await act(() => result.current.run(async () => undefined, false));
  expect(result.current).toMatchObject({ error: false, saved: false });
});
