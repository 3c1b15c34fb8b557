import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';

test('a module that fails to load is shown by the fallback and asked for again by the next one to mount', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const load = vi
    .fn(async () => ({ default: ({ name }: { name: string }) => <p>Player {name}</p> }))
    .mockRejectedValueOnce(new Error('offline'));
  const Player = retryableLazy(load, <p>One moment</p>);
  const onError = vi.fn();
  const attempt = (number: number) => (
    <LazyBoundary key={number} fallback={<p>No player</p>} onError={onError}>
      <Player name="a" />
      <Player name="b" />
    </LazyBoundary>
  );
  const { rerender } = await render(attempt(1));
  await expect.element(page.getByText('No player')).toBeVisible();
  expect(onError).toHaveBeenCalledWith(expect.objectContaining({ message: 'offline' }));

  await rerender(attempt(2));
  await expect.element(page.getByText('Player a')).toBeVisible();
  await expect.element(page.getByText('Player b')).toBeVisible();
  expect(load).toHaveBeenCalledTimes(2);
});
