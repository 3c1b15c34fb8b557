/*
 * Checks that `frameCutter` resamples a stream of small pieces to 16 kHz without a jump where two
 * pieces meet.
 */
import { expect, test } from 'vitest';
import { frameCutter } from '#page/lib/recording/track-frames.ts';

test.each([44_100, 48_000])('a tone that comes in pieces of %i Hz goes on without a seam', (rate) => {
  const frames: Float32Array[] = [];
  const cut = frameCutter({ sampleRate: 16_000, frameSize: 320 }, (frame) => void frames.push(frame));
  const tone = Float32Array.from({ length: rate }, (_, i) => Math.sin((2 * Math.PI * 440 * i) / rate));
  for (let at = 0; at < rate; at += 441) cut(tone.subarray(at, at + 441), rate);
  const heard = frames.flatMap((frame) => [...frame]);
  // One second gives at most 16,000 samples, or 50 frames of 320, so one frame may be held back,
  // but not two.
  expect(heard.length).toBeGreaterThan(15_600);
  const wrong = heard.map((sample, i) => Math.abs(sample - Math.sin((2 * Math.PI * 440 * i) / 16_000)));
  expect(Math.max(...wrong.slice(320))).toBeLessThan(0.01);
});
