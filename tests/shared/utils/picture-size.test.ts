/*
 * Has ffmpeg draw small real pictures, then checks that type, size and bytes per point are read
 * from their first bytes. The second test checks the limits that are applied to such a result.
 */
import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { isTooLarge, pictureSize } from '#shared/utils/picture-size.ts';

/**
 * The last "-" sends the picture to standard output, so it comes back as a buffer and no file is
 * left behind.
 */
const draw = (...output: string[]) =>
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'color=red:s=70x50', '-frames:v', '1', ...output, '-']);

test('a picture tells its size before anybody draws it', () => {
  expect(pictureSize(draw('-f', 'apng'))).toEqual({ type: 'png', width: 70, height: 50, bytes: 4 });
  expect(pictureSize(draw('-f', 'mjpeg'))).toEqual({ type: 'jpeg', width: 70, height: 50, bytes: 4 });
  // Lossy and lossless WebP keep their size in differently built chunks, so both need a picture.
  for (const lossless of ['0', '1'])
    expect(pictureSize(draw('-c:v', 'libwebp', '-lossless', lossless, '-f', 'webp'))).toEqual({
      type: 'webp',
      width: 70,
      height: 50,
      bytes: 4,
    });
  // Four channels of 16 bits each make 8 bytes a point.
  expect(pictureSize(draw('-pix_fmt', 'rgba64be', '-f', 'apng'))).toMatchObject({ bytes: 8 });
  // Cut off before the size is told: the answer is undefined, not a guess.
  expect(pictureSize(draw('-f', 'mjpeg').subarray(0, 30))).toBeUndefined();
  expect(pictureSize(Buffer.from('GIF89a no picture of these kinds'))).toBeUndefined();
});

// The memory counts, not the points alone: 10,000 × 10,000 × 4 is 400 MB and passes, with 8 bytes
// it is 800 MB and doesn't. The strip of 2,000,000 × 2 needs just 16 MB but is refused for its
// width.
test.each([
  [10_000, 10_000, 4, false],
  [2_000_000, 2, 4, true],
  [10_000, 10_000, 8, true],
  [7000, 7000, 8, false],
])('a picture of %i × %i points with %i bytes each is too large: %s', (width, height, bytes, tooLarge) => {
  expect(isTooLarge({ type: 'png', width, height, bytes })).toBe(tooLarge);
});
