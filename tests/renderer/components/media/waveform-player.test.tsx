/*
 * Mounts the real player in a browser page with generated tones and judges it by the audio
 * element, the accessible name of its button and the shared playback state. Clips puts one player
 * per entry under a test id equal to its source name, and clip, button and element find the parts
 * of a player by that name. Which clip owns the playback, and how far it has come, is module state
 * outside the components, so the tests read it directly. Most waits are polls, because the sound
 * runs in real time.
 */
import { Activity } from 'react';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { tr } from '#page/i18n/index.ts';
import { setAecEnabled } from '#page/lib/audio/echo-cancellation.ts';
import { subscribeFarEnd } from '#page/lib/audio/far-end.ts';
import { clocks, requestPlaybackRange } from '#page/lib/audio/playback-clock.ts';
import { activePlaybackSource } from '#page/lib/audio/playback-owner.ts';
import { updateTheme } from '#page/lib/theme/theme.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

// The echo canceller setting belongs to the module, not to a mounted component. Resetting it here
// keeps it from leaking into the next test, even when the test that turned it on fails halfway.
afterEach(() => setAecEnabled(false));

const clip = (source: string) => page.getByTestId(source);
const button = (source: string) => clip(source).getByRole('button');
/**
 * Looks the element up anew on each call, so after a remount it gives the current one. It throws
 * if the clip itself is no longer in the page.
 */
const element = (source: string) => clip(source).element().querySelector('audio')!;

function Clips({ clips, showWaveform }: { clips: Record<string, string>; showWaveform?: boolean }) {
  return Object.entries(clips).map(([source, src]) => (
    <div key={source} data-testid={source}>
      <WaveformPlayer source={source} src={src} showWaveform={showWaveform ?? true} />
    </div>
  ));
}

test('one clip plays at a time, and leaving the page silences it', async () => {
  const screen = await render(<Clips clips={{ first: toneUrl({ seconds: 20 }), second: toneUrl({ seconds: 20 }) }} />);
  await button('first').click();
  await expect.element(button('first')).toHaveAccessibleName(tr('player.pause'));
  expect(activePlaybackSource()).toBe('first');

  await button('second').click();
  // Nobody pressed the first button again: its return to "play" has to come from the second clip
  // taking over the playback.
  await expect.element(button('first')).toHaveAccessibleName(tr('player.play'));
  expect(element('first').paused).toBe(true);
  expect(activePlaybackSource()).toBe('second');

  // Fetched before the unmount, because afterwards the lookup by test id has nothing to find,
  // while the held element can still tell whether it was paused.
  const playing = element('second');
  await screen.unmount();
  expect(activePlaybackSource()).toBeNull();
  expect(playing.paused).toBe(true);
});

test('it plays again after the studio was hidden behind the screen of a failed backend', async () => {
  const clips = { take: toneUrl({ seconds: 20 }) };
  // A hidden Activity keeps the state and the DOM of its children but runs the cleanups of their
  // effects, and runs the effects again when it is shown. A player that tears itself down for good
  // in a cleanup would look intact on return and stay silent.
  const studio = (mode: 'visible' | 'hidden') => (
    <Activity mode={mode}>
      <Clips clips={clips} />
    </Activity>
  );
  const screen = await render(studio('visible'));
  await button('take').click();
  await expect.element(button('take')).toHaveAccessibleName(tr('player.pause'));
  await screen.rerender(studio('hidden'));
  // Hiding has to give up the ownership just as an unmount does, although the component still
  // exists.
  await expect.poll(activePlaybackSource).toBeNull();
  await screen.rerender(studio('visible'));
  await button('take').click();
  await expect.poll(() => element('take').currentTime).toBeGreaterThan(0);
});

test('a requested stretch plays and stops at its end, unless the listener plays on', async () => {
  await render(<Clips clips={{ take: toneUrl({ seconds: 20 }) }} />);
  await expect.element(button('take')).toBeEnabled();
  await button('take').click();
  await expect.poll(() => element('take').currentTime).toBeGreaterThan(0);
  // Puts the playhead far behind the requested stretch. The later check for a time below 6 can
  // then hold only if the request really moved it back from 15.
  element('take').currentTime = 15;

  requestPlaybackRange('take', 4, 4.3);
  await expect.poll(() => element('take').currentTime).toBeGreaterThanOrEqual(4.3);
  await expect.element(button('take')).toHaveAccessibleName(tr('player.play'));
  // The stop cannot hit 4.3 exactly, so the check leaves 1.7 seconds for it to come late.
  expect(element('take').currentTime).toBeLessThan(6);

  requestPlaybackRange('take', 8, 12);
  await expect.element(button('take')).toHaveAccessibleName(tr('player.pause'));
  // The seek lands inside the requested stretch of 8 to 12, half a second before its end. Because
  // the listener took over, the stop at 12 no longer holds, and passing 12.2 while still playing
  // shows it.
  await clip('take').getByRole('slider').fill('11.5');
  await expect.poll(() => element('take').currentTime).toBeGreaterThan(12.2);
  expect(element('take').paused).toBe(false);
  // The clock store is keyed by source name and still has the length of the whole clip, not that
  // of the requested stretch.
  expect(clocks.getState().get('take')).toMatchObject({ duration: 20 });
});

test('the keyboard alone plays, seeks and pauses', async () => {
  await render(<Clips clips={{ take: toneUrl({ seconds: 20 }) }} />);
  await expect.element(button('take')).toBeEnabled();
  // The play button must be the first stop of the Tab key in the page. The keys below go to
  // whatever has the focus, so a new control before it would break the rest.
  await userEvent.keyboard('{Tab}');
  expect(document.activeElement).toBe(button('take').element());
  await userEvent.keyboard(' ');
  await expect.poll(() => element('take').currentTime).toBeGreaterThan(0.2);
  await expect.element(button('take')).toHaveAccessibleName(tr('player.pause'));
  await userEvent.keyboard(' ');
  await expect.poll(() => element('take').paused).toBe(true);

  await userEvent.keyboard('{Tab}');
  // The slider hears of the pause in its own time, and goes on from what it shows.
  const slider = clip('take').getByRole('slider').element() as HTMLInputElement;
  await expect.poll(() => slider.valueAsNumber - element('take').currentTime).toBeCloseTo(0, 1);
  // Read while paused and after the slider has caught up, so that the playhead moves through the
  // arrow keys alone. Two presses at one second each give before + 2, compared to within 0.05
  // seconds.
  const before = element('take').currentTime;
  await userEvent.keyboard('{ArrowRight}{ArrowRight}');
  await expect.poll(() => element('take').currentTime).toBeCloseTo(before + 2, 1);
  // Goes back from the slider to the button and presses k there, which starts the playback as the
  // space bar did.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}k');
  await expect.poll(() => element('take').paused).toBe(false);
});

test('the wave takes the colours of another theme while its clip plays on', async () => {
  // Sets the theme before the render, so the first colour does not depend on what an earlier test
  // or the system left in force.
  updateTheme({ mode: 'light' });
  await render(<Clips clips={{ take: toneUrl({ seconds: 20 }) }} />);
  // Gives the red, green and blue of the first fully opaque pixel. The data holds four values per
  // pixel with alpha last, so an opaque alpha at index 43 leads to the values 40 to 42. Half
  // transparent edge pixels are passed over. Before the canvas exists the result is an empty list,
  // and the poll tries again.
  const wave = () => {
    // The canvas sits in a shadow root, which a query from the document does not enter.
    const canvas = clip('take').element().querySelector('[aria-hidden] > div')?.shadowRoot?.querySelector('canvas');
    const pixels = canvas?.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height).data ?? [];
    const solid = Array.from(pixels).findIndex((value, index) => index % 4 === 3 && value === 255);
    return Array.from(pixels).slice(solid - 3, solid);
  };
  await expect.poll(wave).toEqual([0x60, 0x60, 0x60]);
  await button('take').click();
  await expect.poll(() => element('take').currentTime).toBeGreaterThan(0);
  updateTheme({ mode: 'dark' });
  await expect.poll(wave).toEqual([0xa5, 0xa5, 0xa5]);
  // The new colours must come from a redraw. Loading the clip again would have stopped it.
  expect(element('take').paused).toBe(false);
});

test('a clip that cannot be played says so', async () => {
  // One source fails by its address, the other by its content. Both must end in a visible status
  // and a disabled button.
  await render(<Clips clips={{ gone: '/no-such-clip', broken: 'data:audio/wav;base64,AAAA' }} />);
  for (const source of ['gone', 'broken']) {
    await expect.element(clip(source).getByRole('status')).toBeVisible();
    await expect.element(button(source)).toBeDisabled();
  }
});

test('a hundred clips play one after the other while the echo canceller listens', { timeout: 120_000 }, async () => {
  setAecEnabled(true);
  // Maps the source that was playing to the length of its last frame with sound in it. Silent
  // frames are left out, so a clip gets an entry only if its sound really reached the listener.
  const frames = new Map<string | null, number>();
  const unsubscribe = subscribeFarEnd((frame) => {
    if (frame.some(Boolean)) frames.set(activePlaybackSource(), frame.length);
  });
  const names = Array.from({ length: 100 }, (_, index) => `clip-${index}`);
  // The tone lasts 5 seconds and the loop moves on as soon as a frame arrives, so a clip is
  // normally started while the one before it still plays.
  const src = toneUrl({ seconds: 5 });
  await render(<Clips clips={Object.fromEntries(names.map((name) => [name, src]))} showWaveform={false} />);
  for (const name of names) {
    await expect.element(button(name)).toBeEnabled();
    // Dispatched inside the page, which spares a hundred round trips of the browser driver and its
    // pointer.
    button(name)
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true }));
    // The short interval keeps the wait per clip small. A clip whose sound does not reach the far
    // end has no entry, and the poll times out on its name.
    await expect.poll(() => frames.get(name), { interval: 10 }).toBe(320);
  }
  unsubscribe();
});

test('on demand nothing is loaded before the first play, which keeps the focus', async () => {
  const src = toneUrl({ seconds: 20 });
  await render(
    <div data-testid="later">
      <WaveformPlayer source="later" src={src} durationHint={20} onDemand />
    </div>,
  );
  await expect.element(clip('later')).toHaveTextContent('0:00 / 0:20');
  // Passes both when there is no audio element yet and when there is one without a source. The
  // length shown above can therefore come only from durationHint.
  expect(clip('later').element().querySelector('audio')?.currentSrc ?? '').toBe('');
  (await button('later').findElement()).focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => element('later').currentTime).toBeGreaterThan(0);
  // If the first play replaced the button by a new one, the focus would fall back to the body and
  // the keyboard user would lose the place.
  await expect.element(button('later')).toHaveFocus();
});
