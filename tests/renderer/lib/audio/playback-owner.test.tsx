/*
 * Claims playback for several players and checks who is stopped and which source the hook reports.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { claimPlayback, stopActivePlayback, usePlaybackSource } from '#page/lib/audio/playback-owner.ts';

afterEach(stopActivePlayback);

test('a group sounds together, anything else stops it, even past a player that fails to stop', async () => {
  const drawn = vi.fn();
  function Dock() {
    const source = usePlaybackSource();
    drawn(source);
    return <p>{source ?? 'silence'}</p>;
  }
  const { container } = await render(<Dock />);
  // The first one throws, which must not keep the second from being stopped.
  const stops = [
    vi.fn(() => {
      throw new Error('gone');
    }),
    vi.fn(),
    vi.fn(),
  ] as const;
  const release = claimPlayback(stops[0], 'original', 'pair');
  claimPlayback(stops[1], 'dubbed', 'pair');
  await expect.poll(() => container.textContent).toBe('dubbed');
  expect(stops[0]).not.toHaveBeenCalled();

  claimPlayback(stops[2], 'output');
  // The output belongs to no group, so both of the pair are stopped and the newcomer is not.
  expect(stops.map((stop) => stop.mock.calls.length)).toEqual([1, 1, 0]);
  await expect.poll(() => container.textContent).toBe('output');
  const before = drawn.mock.calls.length;
  // This release is out of date, since its claim has already been stopped, and must not silence
  // the output.
  release();
  // A new claim stops the output and is released at once, which leaves nobody playing.
  claimPlayback(() => {}, 'original', 'pair')();
  expect(stops[2]).toHaveBeenCalledOnce();
  await expect.poll(() => container.textContent).toBe('silence');
  expect(drawn.mock.calls.length).toBeGreaterThan(before);
});
