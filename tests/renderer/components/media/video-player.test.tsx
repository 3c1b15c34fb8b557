/*
 * Plays short clips and streams in real video elements and checks the controls around them. Most
 * checks read the element's own state, such as currentTime, paused and playbackRate, and poll it
 * because media changes come later than the click. Players share one playback owner across the
 * page: a group may play together, and a player outside it takes over. Commands can also come from
 * elsewhere by source name. Mocks and playback are reset after each test, since both reach beyond
 * a single render.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { videoSource } from '#page/components/media/source.ts';
import { VideoPlayer } from '#page/components/media/video-player.tsx';
import { tr } from '#page/i18n/index.ts';
import { requestPlaybackRange } from '#page/lib/audio/playback-clock.ts';
import { activePlaybackSource, stopActivePlayback } from '#page/lib/audio/playback-owner.ts';

afterEach(() => {
  vi.restoreAllMocks();
  stopActivePlayback();
});

const button = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Looked up anew at each call, so a poll also notices when the player has put another element in
 * its place.
 */
const video = () => document.querySelector('video')!;

test('plays, jumps, changes speed and volume', async () => {
  await page.viewport(900, 600);
  await render(<VideoPlayer src={videoSource('/tests/media/clip.mp4', 'Clip.MP4?download')} />);
  await button(tr('player.play')).click();
  await expect.element(button(tr('player.pause'))).toBeVisible();
  await expect.element(page.getByText('/ 0:10')).toBeVisible();

  // The clip lasts ten seconds, so one jump forward reaches the end and one jump back returns to
  // the start.
  await button(`${tr('player.seek')} +10s`).click();
  await expect.poll(() => video().ended).toBe(true);
  await button(`${tr('player.seek')} -10s`).click();
  await expect.poll(() => video().currentTime).toBeLessThan(1);

  // The button steps through the speeds in a ring: from 1 up to 2, then 0.75, then back to 1.
  for (const speed of [1.25, 1.5, 2, 0.75, 1]) {
    await button(new RegExp(`^${tr('clone.speed')}`)).click();
    await expect.poll(() => video().playbackRate).toBe(speed);
  }
  await button(tr('player.mute')).click();
  await expect.poll(() => video().muted).toBe(true);
  await page.getByRole('slider', { name: tr('player.volume') }).fill('0.5');
  // Moving the volume slider also ends the muting; otherwise the new volume would not be heard.
  await expect.poll(() => [video().muted, video().volume]).toEqual([false, 0.5]);
});

test('another film in the same player goes on at the chosen speed', async () => {
  const player = (src: string) => <VideoPlayer src={src} load="eager" />;
  const screen = await render(player('/tests/media/clip.mp4'));
  await expect.element(page.getByText('/ 0:10')).toBeVisible();
  await button(new RegExp(`^${tr('clone.speed')}`)).click();
  await expect.poll(() => video().playbackRate).toBe(1.25);

  // The same clip under another address counts as another film. The test waits until the new one
  // has loaded, since the old film's speed would satisfy the last check too early.
  await screen.rerender(player('/tests/media/clip.mp4?dubbed'));
  await expect.poll(() => [video().currentSrc.endsWith('?dubbed'), video().readyState > 2]).toEqual([true, true]);
  await expect.poll(() => video().playbackRate).toBe(1.25);
});

test('a narrow player has room for its full-screen button at any speed', async () => {
  await render(
    <div style={{ width: '15rem' }}>
      <VideoPlayer src="/tests/media/clip.mp4" load="eager" />
    </div>,
  );
  await expect.element(page.getByText('/ 0:10')).toBeVisible();
  await button(new RegExp(`^${tr('clone.speed')}`)).click();
  // The speed is changed first because 1.25 takes more room than 1 and could push the last button
  // over the edge.
  await expect.poll(() => video().playbackRate).toBe(1.25);
  const screen = button(tr('player.fullscreen')).element().getBoundingClientRect();
  expect(screen.right).toBeLessThanOrEqual(video().getBoundingClientRect().right);
});

test('a stretch asked for from elsewhere plays and stops at its end', async () => {
  await render(<VideoPlayer src="/tests/media/clip.mp4" source="dub-preview" load="eager" controls="compact" />);
  await expect.element(page.getByText('/ 0:10')).toBeVisible();
  expect(page.getByRole('button').elements()).toHaveLength(2);
  // The request names the player by its source and asks for the seconds from 5 to 5.4.
  requestPlaybackRange('dub-preview', 5, 5.4);
  await expect.poll(() => video().currentTime).toBeGreaterThanOrEqual(5.4);
  await expect.poll(() => video().paused).toBe(true);
  // Stopping exactly at 5.4 can't be expected of a media element. Below 7 still proves that the
  // clip did not run on to its end at 10.
  expect(video().currentTime).toBeLessThan(7);
});

test('players of one group play together; another player stops both', async () => {
  await render(
    ['a', 'b', 'c'].map((name) => (
      <div key={name} data-testid={name}>
        <VideoPlayer src="/tests/media/clip.mp4" source={name} playbackGroup={name === 'c' ? undefined : 'pair'} />
      </div>
    )),
  );
  // One entry for each video in page order, so the second list below means that a and b have
  // stopped and c plays.
  const playing = () => [...document.querySelectorAll('video')].map(({ paused }) => !paused);
  for (const name of ['a', 'b'])
    await page
      .getByTestId(name)
      .getByRole('button', { name: tr('player.play') })
      .click();
  await expect.poll(playing).toEqual([true, true, false]);
  await page
    .getByTestId('c')
    .getByRole('button', { name: tr('player.play') })
    .click();
  await expect.poll(playing).toEqual([false, false, true]);
  expect(activePlaybackSource()).toBe('c');
});

test.each([
  ['master.m3u8', 'hls'],
  ['clip.mpd', 'dashjs'],
])('a stream plays with nothing but our own files: %s', async (file, library) => {
  // Earlier tests have loaded files too; clearing the list leaves only what this stream asks for.
  performance.clearResourceTimings();
  // As in a browser that can't play these streams itself.
  vi.spyOn(HTMLMediaElement.prototype, 'canPlayType').mockReturnValue('');
  await render(<VideoPlayer src={`/tests/media/stream/${file}`} load="eager" />);
  // A blob address shows that a script feeds the video, not the browser reading the playlist
  // itself.
  await expect.poll(() => video().src).toMatch(/^blob:/);
  await button(tr('player.play')).click();
  await expect.poll(() => video().currentTime).toBeGreaterThan(0.2);
  const loaded = performance.getEntriesByType('resource').map(({ name }) => new URL(name));
  expect(loaded.some(({ pathname }) => pathname.includes(library))).toBe(true);
  // The set of hosts must hold nothing but the page's own, so neither the library nor the stream
  // may come from elsewhere.
  expect(new Set(loaded.map(({ host }) => host))).toEqual(new Set([location.host]));
});

test('a browser that plays a stream itself is left to it', async () => {
  await render(<VideoPlayer src="/tests/media/stream/master.m3u8" />);
  await button(tr('player.play')).click();
  await expect.poll(() => video().currentTime).toBeGreaterThan(0.2);
  // With canPlayType no longer mocked, the element holds the playlist address itself instead of a
  // blob.
  expect(video().currentSrc).toContain('master.m3u8');
});

test('a video that cannot be played says so and can be tried again', async () => {
  await render(<VideoPlayer src="/gone.mp4" />);
  await button(tr('player.play')).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(tr('player.unavailable'));
  // The failed element is kept for comparison: trying again must build a new video, and when that
  // fails too the alert has to be there again.
  const failed = video();
  await button(tr('player.play')).click();
  await expect.poll(video).not.toBe(failed);
  await expect.element(page.getByRole('alert')).toBeVisible();
});
