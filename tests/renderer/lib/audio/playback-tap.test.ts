/*
 * Taps media elements for their sound and counts, with a spy on AudioContext, how often they are
 * routed and through how many contexts.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { attachPlaybackTap } from '#page/lib/audio/playback-tap.ts';
import { toneUrl } from '#tests/support/page/tone.ts';

afterEach(() => vi.restoreAllMocks());

test('all players are heard through one context at the device’s own rate, and are routed into it once', async () => {
  const route = vi.spyOn(AudioContext.prototype, 'createMediaElementSource');
  const clips = await Promise.all(
    [1, 2].map(async () => {
      const clip = new Audio(toneUrl());
      await clip.play();
      return clip;
    }),
  );
  // Each clip is tapped and released twice. The browser allows one source node per element and
  // throws on a second, so the route has to outlive the release.
  for (const clip of [...clips, ...clips]) (await attachPlaybackTap(clip))();
  expect(route).toHaveBeenCalledTimes(2);
  const contexts = new Set(route.mock.contexts as AudioContext[]);
  expect(contexts.size).toBe(1);
  const device = new AudioContext();
  expect([...contexts][0]?.sampleRate).toBe(device.sampleRate);
  await device.close();
});

test('media of another site keeps its own way out', async () => {
  const route = vi.spyOn(AudioContext.prototype, 'createMediaElementSource');
  const foreign = new Audio();
  // currentSrc is read-only, so an own property hides it and nothing is loaded.
  Object.defineProperty(foreign, 'currentSrc', { value: 'https://elsewhere.test/clip.mp4' });
  (await attachPlaybackTap(foreign))();
  // Routed into an audio context, media from another origin without permission would fall silent.
  expect(route).not.toHaveBeenCalled();
});
