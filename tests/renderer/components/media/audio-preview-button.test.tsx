/*
 * Checks the small play button for samples with real audio elements: its accessible name tells
 * whether it is ready, loading, playing or failed. Playback has one owner across the page, so a
 * claim from elsewhere must turn the button back, and whatever still plays is stopped after each
 * test. While a sample with an activity is being loaded it counts as work of the app, and that
 * count must return to zero on success, cancelling and failure alike. The last test also covers
 * the waveform player.
 */
import { Activity } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AudioPreviewButton } from '#page/components/media/audio-preview-button.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { tr } from '#page/i18n/index.ts';
import { claimPlayback, stopActivePlayback } from '#page/lib/audio/playback-owner.ts';
import { activeAppWorkCount } from '#page/lib/backend/activities.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

afterEach(stopActivePlayback);

const button = page.getByRole('button');

test('a sample plays, gives way to other sound and reports once that it is there', async () => {
  // The sample is started twice below, but its readiness may be reported only once. Its twenty
  // seconds keep it from ending by itself during the steps.
  const onReady = vi.fn();
  await render(
    <AudioPreviewButton src={toneUrl({ seconds: 20 })} source="profile-1" activity="synthesis" onReady={onReady} />,
  );
  await button.click();
  await expect.element(button).toHaveAccessibleName(tr('player.pause'));
  expect(activeAppWorkCount()).toBe(0);

  // Another source claims the playback, and the button has to fall back to its preview name
  // without being clicked.
  const release = claimPlayback(() => {}, 'other');
  await expect.element(button).toHaveAccessibleName(tr('clone.preview_voice'));
  await button.click();
  await expect.element(button).toHaveAccessibleName(tr('player.pause'));
  await button.click();
  await expect.element(button).toHaveAccessibleName(tr('clone.preview_voice'));
  expect(onReady).toHaveBeenCalledOnce();
  release();
});

test('a sample that is still being made can be called off', async () => {
  const onReady = vi.fn();
  // An address that never answers.
  const stream = new MediaSource();
  await render(
    <AudioPreviewButton src={URL.createObjectURL(stream)} source="a" activity="synthesis" onReady={onReady} />,
  );
  await button.click();
  await expect.element(button).toHaveAccessibleName(`${tr('common.loading')} · ${tr('common.cancel')}`);
  await expect.poll(() => document.querySelector('audio')).toBeTruthy();
  expect(activeAppWorkCount()).toBe(1);
  await button.click();
  await expect.element(button).toHaveAccessibleName(tr('clone.preview_voice'));
  // Cancelling removes the audio element itself, not just the label, so nothing can start to play
  // later.
  expect(document.querySelector('audio')).toBeNull();
  expect(activeAppWorkCount()).toBe(0);
  expect(onReady).not.toHaveBeenCalled();
});

test('a second address is tried once; after that the button offers to try again', async () => {
  const { rerender } = await render(
    <AudioPreviewButton src="/gone" fallbackSrc={toneUrl({ seconds: 20 })} source="a" activity="synthesis" />,
  );
  await button.click();
  await expect.element(button).toHaveAccessibleName(tr('player.pause'));

  // A new source clears the old state. Both addresses now fail, so the button must end at retry
  // instead of going round between them.
  await rerender(<AudioPreviewButton src="/gone" fallbackSrc="/gone" source="b" activity="synthesis" />);
  await expect.element(button).toHaveAccessibleName(tr('clone.preview_voice'));
  await button.click();
  await expect.element(button).toHaveAccessibleName(`${tr('player.unavailable')} · ${tr('common.retry')}`);
  expect(activeAppWorkCount()).toBe(0);
});

test('what goes out of sight falls silent, and doesn’t speak up by itself when it is back', async () => {
  const src = toneUrl({ seconds: 20 });
  const players = {
    sample: <AudioPreviewButton src={src} source="a" />,
    'a result': <WaveformPlayer src={src} source="b" autoPlay />,
  };
  for (const [name, player] of Object.entries(players)) {
    // A hidden Activity keeps the state of its children but cleans up their effects, so a player
    // comes back with what it remembered and must not take that as a reason to play.
    const { rerender, unmount } = await render(<Activity>{player}</Activity>);
    // The waveform player starts by itself through autoPlay; only the sample needs a click.
    if (name === 'sample') await button.click();
    await expect.element(button, { message: name }).toHaveAccessibleName(tr('player.pause'));
    await rerender(<Activity mode="hidden">{player}</Activity>);
    // The spy is set while the player is hidden, so it sees just the calls made after the return.
    // It still passes them on, which lets the later click really play.
    const played = vi.spyOn(HTMLMediaElement.prototype, 'play');
    await rerender(<Activity>{player}</Activity>);
    await expect.element(button, { message: name }).toBeEnabled();
    await expect.element(button, { message: name }).not.toHaveAccessibleName(tr('player.pause'));
    expect(played, name).not.toHaveBeenCalled();
    await button.click();
    await expect.element(button, { message: name }).toHaveAccessibleName(tr('player.pause'));
    // The spy sits on the prototype that both players share, so it is removed before the next
    // round.
    played.mockRestore();
    await unmount();
  }
});
