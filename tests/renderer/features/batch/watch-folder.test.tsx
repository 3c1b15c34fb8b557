/*
 * Checks how films that land in a watched folder are found and handed over. The first test feeds
 * listings straight to the tracker that decides when a file is complete; the second runs the
 * control around it, with a pretended bridge and a clock that the test moves on by one look at a
 * time.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { createIngestTracker } from '#page/features/batch/watch/ingest-tracker.ts';
import { WATCH_POLL_MS } from '#page/features/batch/watch/watch.ts';
import { WatchFolder } from '#page/features/batch/watch/watch-folder.tsx';
import { answerLeaving, mayLeave } from '#page/lib/pages/leaving-question.ts';
import { bridgeDouble } from '#tests/support/page/bridge.ts';

const entry = (name: string, size = 1, mtime = 1) => ({ name, size, mtime });

afterEach(() => {
  // The second test fakes the intervals, and a failure there must not leave them faked.
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a film in a watched folder is taken once, and only when its copying has ended', () => {
  const old = entry('old.mp4');
  // Each case gives the listings of successive looks and the names released at each. A film is
  // released at the first look that finds size and time unchanged: 10, 20, 30, 30, 30 releases at
  // the fourth and not again at the fifth. Vanishing for one look starts the count anew. A bare
  // '.mp4' is no film, while 'CLIP.MOV' is.
  const cases: [string, [name: string, size: number, mtime?: number][][], string[][]][] = [
    [
      'growing',
      [[['a.mov', 10]], [['a.mov', 20]], [['a.mov', 30]], [['a.mov', 30]], [['a.mov', 30]]],
      [[], [], [], ['a.mov'], []],
    ],
    ['still written to', [[['a.mp4', 9, 1]], [['a.mp4', 9, 2]], [['a.mp4', 9, 2]]], [[], [], ['a.mp4']]],
    ['gone for a while', [[['a.mp4', 1]], [], [['a.mp4', 1]], [['a.mp4', 1]]], [[], [], [], ['a.mp4']]],
    [
      'there before',
      [[['old.mp4', 1]], [['old.mp4', 1]], [['old.mp4', 2]], [['old.mp4', 2]]],
      [[], [], [], ['old.mp4']],
    ],
    [
      'no films',
      [
        [
          ['.mp4', 1],
          ['notes.txt', 1],
          ['CLIP.MOV', 1],
        ],
        [
          ['.mp4', 1],
          ['notes.txt', 1],
          ['CLIP.MOV', 1],
        ],
      ],
      [[], ['CLIP.MOV']],
    ],
  ];
  for (const [name, listings, released] of cases) {
    const tracker = createIngestTracker();
    // What is there at the start is known and not released, until it changes and then stays the
    // same for a look.
    tracker.prime([old]);
    const seen = listings.map((listing) => tracker.next(listing.map((file) => entry(...file))).map((one) => one.name));
    expect(seen, name).toEqual(released);
  }
  const tracker = createIngestTracker();
  const film = entry('a.mp4');
  const look = () => tracker.next([film]).length;
  expect([look(), look()]).toEqual([0, 1]);
  // The two ways back differ: after `unsee` the next look releases the film at once, after `retry`
  // it must first be seen unchanged again, hence 0, 1, 0.
  tracker.unsee(film);
  expect(look()).toBe(1);
  tracker.retry(film);
  expect([look(), look(), look()]).toEqual([0, 1, 0]);
});

test('what lands in the folder is handed over as the page is set now, and a pause keeps it for later', async () => {
  // Only intervals are faked, because the waiting done by the assertions needs timeouts that run.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  let files = [entry('old.mp4')];
  const enqueue = vi.fn(() => Promise.resolve());
  const stop = vi.fn(() => Promise.resolve());
  const pick = () => Promise.resolve({ token: 'key', path: '/films/Finished cuts/' });
  const scan = vi.fn(() => Promise.resolve(files));
  bridgeDouble({ watch: { pick, enqueue, stop, scan } });
  const onAdded = vi.fn();
  const control = (langs: string[], voiceId = '') => (
    <KitProvider>
      <WatchFolder langs={langs} voiceId={voiceId} preserveBg onAdded={onAdded} />
    </KitProvider>
  );
  const { rerender } = await render(control(['es']));
  await page.getByRole('button', { name: 'Watch a folder' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent('Watching Finished cuts');

  const tick = () => vi.advanceTimersByTimeAsync(WATCH_POLL_MS);
  files = [...files, entry('new.mkv', 5)];
  await tick();
  await page.getByRole('button', { name: 'Pause' }).click();
  await tick();
  // One scan when the folder was picked, one at the first tick; the tick during the pause adds
  // none.
  expect(scan).toHaveBeenCalledTimes(2);
  // Asked without awaiting, since the promise stays open until the question is answered. A paused
  // watch still holds the page back.
  const left = mayLeave();
  answerLeaving(false);
  expect(await left).toBe(false);
  await page.getByRole('button', { name: 'Resume' }).click();
  // Without a language there is nothing to order, so the watch pauses by itself until one is
  // chosen.
  await rerender(control([], 'ida'));
  await expect.element(page.getByRole('status')).toHaveTextContent('Paused: Finished cuts');
  await rerender(control(['es', 'fr'], 'ida'));
  enqueue.mockRejectedValueOnce(new Error('Watch upload failed'));
  await tick();
  await expect.element(page.getByText('Watch upload failed')).toBeVisible();
  await tick();
  await tick();
  await expect.element(page.getByText('Added automatically: 1')).toBeVisible();
  await expect.element(page.getByText('Watch upload failed')).not.toBeInTheDocument();
  const order = { token: 'key', entry: files[1], langs: ['es', 'fr'], voiceId: 'ida', preserveBg: true };
  // The refused order is repeated in full, with the languages and voice set now, not those from
  // when the folder was picked.
  expect(enqueue.mock.calls).toEqual([[order], [order]]);
  expect(onAdded).toHaveBeenCalledTimes(1);

  // A folder that cannot be read ends the watch: its token is given back through `stop`, and
  // another folder can be picked.
  scan.mockRejectedValueOnce(new Error('ENOENT'));
  await tick();
  await expect.element(page.getByText(/^The folder can no longer be read/)).toBeVisible();
  expect(stop).toHaveBeenCalledWith('key');
  await expect.element(page.getByRole('button', { name: 'Watch a folder' })).toBeEnabled();
});
