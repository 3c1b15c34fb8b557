/*
 * Checks how `LazyBoundary` recovers, both from a module that failed to load and from a part that
 * threw while drawing. The first case needs a new mount to ask again, the second is tried again by
 * the boundary itself after `retryMs`.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';

test('a module that fails to load is shown by the fallback and asked for again by the next one to mount', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The first call rejects and later ones fall through to the working module.
  const load = vi
    .fn(async () => ({ default: ({ name }: { name: string }) => <p>Player {name}</p> }))
    .mockRejectedValueOnce(new Error('offline'));
  const Player = retryableLazy(load, <p>One moment</p>);
  const onError = vi.fn();
  // A new `key` makes React mount a fresh boundary, so the failure held by the old one is gone.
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
  // Four players were mounted, but two loads were made: the two in each attempt share one, and the
  // failed one is not reused.
  expect(load).toHaveBeenCalledTimes(2);
});

test('a part that failed to draw is back after a while, once it can be drawn', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let broken = true;
  const Part = () => {
    if (broken) throw new Error('A field is missing');
    return <p>All is well</p>;
  };
  await render(
    <LazyBoundary fallback={<p>Failed</p>} retryMs={50}>
      <Part />
    </LazyBoundary>,
  );
  await expect.element(page.getByText('Failed')).toBeVisible();
  // Changing this variable makes React draw nothing; the text can appear just because the boundary
  // tries again after 50 ms.
  broken = false;
  await expect.element(page.getByText('All is well')).toBeVisible();
});
