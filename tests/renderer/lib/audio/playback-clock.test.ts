/*
 * Sends seek requests and player reports to the shared clock of one clip and checks what is kept,
 * then how seconds are written.
 */
import { expect, test, vi } from 'vitest';
import { formatClock } from '#page/lib/audio/format-clock.ts';
import {
  clocks,
  publishPlaybackClock,
  requestPlaybackRange,
  requestPlaybackSeek,
  resetPlaybackClock,
} from '#page/lib/audio/playback-clock.ts';

const clock = () => clocks.getState().get('take');

test('requests are held within the clip and survive the player’s reports', () => {
  requestPlaybackSeek('take', 12);
  // No duration is known yet, so 12 can't be held to an end and stays as asked.
  expect(clock()).toMatchObject({ time: 12, duration: 0 });
  publishPlaybackClock('take', NaN, Infinity);
  expect(clock()).toMatchObject({ time: 0, duration: 0, seek: { time: 12 } });

  publishPlaybackClock('take', 1, 10);
  const woken = vi.fn();
  const unsubscribe = clocks.subscribe(woken);
  // A repeated report, a seek to NaN and an empty range change nothing and must not wake
  // subscribers.
  publishPlaybackClock('take', 1, 10);
  requestPlaybackSeek('take', NaN);
  requestPlaybackRange('take', 4, 4);
  expect(woken).not.toHaveBeenCalled();
  unsubscribe();

  const first = clock()?.seek;
  requestPlaybackRange('take', 8, 15);
  expect(clock()?.seek).toEqual({ id: (first?.id ?? 0) + 1, time: 8, play: true, end: 10 });
  requestPlaybackRange('take', 12, 15);
  expect(clock()?.seek).toMatchObject({ time: 10, end: 10 });
  requestPlaybackSeek('take', -3);
  // The id grows with each accepted request, so a player can tell a repeated seek from an old one.
  expect(clock()?.seek).toEqual({ id: (first?.id ?? 0) + 3, time: 0 });
  resetPlaybackClock('take');
  expect(clock()).toBeUndefined();
});

// Fractions are cut, but 6.96 is close enough to count as 7. Minutes run on past 60.
test.each([
  [5.9, '0:05'],
  [6.96, '0:07'],
  [3599.9, '59:59'],
  [7322, '122:02'],
  [-3, '0:00'],
  [Infinity, '0:00'],
])('%d seconds read %s', (seconds, text) => {
  expect(formatClock(seconds)).toBe(text);
});
