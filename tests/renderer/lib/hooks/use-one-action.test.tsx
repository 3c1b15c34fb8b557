/*
 * Takes the hook through an overlapping pair of runs and then two failures, reading the current
 * result between the steps.
 */
import { expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { tr } from '#page/i18n/index.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';

test('one action at a time; a failure tells its reason and stays until it is dismissed by who has seen it', async () => {
  const { result, act } = await renderHook(() => useOneAction<'save' | 'check'>());
  const first = Promise.withResolvers<void>();
  const dropped = vi.fn();
  await act(async () => {
    // Not awaited, since the promise is still pending and would hold up the second run.
    void result.current.run(() => first.promise, 'save');
    expect(await result.current.run(dropped)).toBe('busy');
  });
  expect(dropped).not.toHaveBeenCalled();
  expect(result.current).toMatchObject({ busy: true, running: 'save', done: undefined });
  await act(async () => first.resolve());
  expect(result.current).toMatchObject({ busy: false, done: { name: 'save' } });

  // This dismiss comes from a render without a failure; called after one has arrived, it must
  // leave that failure alone, while the current one clears it.
  const { dismiss: dismissNothing } = result.current;
  await act(() => result.current.run(() => Promise.reject(new Error('Full')), 'check'));
  await act(async () => dismissNothing());
  expect(result.current).toMatchObject({ failure: { name: 'check', reason: 'Full' }, done: undefined });
  await act(async () => result.current.dismiss());
  expect(result.current.failure).toBeUndefined();

  await act(() => result.current.run(() => Promise.reject(new Error(''))));
  expect(result.current.failure?.reason).toBe(tr('common.error'));
});
