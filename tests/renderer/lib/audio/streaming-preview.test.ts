/*
 * Plays streamed chunks through real audio nodes and reads their timing from a spy on start. The
 * preview also takes part in playback ownership, so the tests check that it claims, loses and
 * gives up its place, and tells its end once.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { activePlaybackSource, claimPlayback, stopActivePlayback } from '#page/lib/audio/playback-owner.ts';
import { createStreamingPreview, decodePcm16Base64 } from '#page/lib/audio/streaming-preview.ts';

const RATE = 16_000;
const chunk = (seconds: number) => new Int16Array(seconds * RATE).fill(1000).buffer;

afterEach(() => {
  stopActivePlayback();
  vi.restoreAllMocks();
});

test('samples are read as signed little-endian, without an odd last byte', () => {
  // The low byte comes first: 00 80 is -32,768 and gives -1, ff 7f is 32,767, and 00 40 is 16,384,
  // hence 0.5. The single 01 is dropped.
  const bytes = String.fromCharCode(0x00, 0x80, 0xff, 0x7f, 0x00, 0x40, 0x01);
  expect([...decodePcm16Base64(btoa(bytes))]).toEqual([-1, 32_767 / 32_768, 0.5]);
});

test('chunks follow one another, a late one starts afresh, and the end is told once', async () => {
  const start = vi.spyOn(AudioBufferSourceNode.prototype, 'start');
  const starts = () => start.mock.calls.map(([time]) => time ?? 0);
  const onDone = vi.fn();
  const preview = createStreamingPreview(RATE, 20, onDone);
  expect(activePlaybackSource()).toBe('output');
  for (const seconds of [0.2, 0.01, 0.2]) preview.appendPcm16Bytes(chunk(seconds));
  const [first = 0, second = 0, third = 0] = starts();
  // Chunks overlap, but by no more than the shorter one lasts. The second starts at 0.19 and ends
  // at 0.2, and the third goes back 0.01 from there, to 0.19 again.
  expect(second - first).toBeCloseTo(0.2 - 0.01);
  expect(third - second).toBeCloseTo(0);

  // Waiting until the third has ended leaves the queue empty, so the fourth can't be joined to it.
  await new Promise((resolve) => (start.mock.contexts[2] as AudioBufferSourceNode).addEventListener('ended', resolve));
  preview.appendPcm16Bytes(chunk(0.1));
  expect((starts()[3] ?? 0) - third).toBeGreaterThan(0.2);
  expect(onDone).not.toHaveBeenCalled();
  preview.finalize();
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
  // After the end neither a failure nor another chunk has any effect: one call, four starts, no
  // owner.
  preview.fail();
  preview.appendPcm16Bytes(chunk(0.1));
  expect([onDone.mock.calls.length, start.mock.calls.length, activePlaybackSource()]).toEqual([1, 4, null]);
});

test('other sound and an empty stream end the preview at once', () => {
  const onDone = vi.fn();
  createStreamingPreview(RATE, 0, onDone).appendPcm16Bytes(chunk(5));
  claimPlayback(() => {}, 'other');
  expect(onDone).toHaveBeenCalledOnce();
  // With no chunk to wait for, the end is told within the call itself.
  createStreamingPreview(RATE, 0, onDone).finalize();
  expect(onDone).toHaveBeenCalledTimes(2);
});
