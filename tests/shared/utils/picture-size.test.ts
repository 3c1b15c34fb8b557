import { execFileSync } from 'node:child_process';
import { expect, test } from 'vitest';
import { pictureSize } from '#shared/utils/picture-size.ts';

const draw = (...output: string[]) =>
  execFileSync('ffmpeg', ['-v', 'error', '-f', 'lavfi', '-i', 'color=red:s=70x50', '-frames:v', '1', ...output, '-']);

test('a picture tells its size before anybody draws it', () => {
  expect(pictureSize(draw('-f', 'apng'))).toEqual({ type: 'png', width: 70, height: 50 });
  expect(pictureSize(draw('-f', 'mjpeg'))).toEqual({ type: 'jpeg', width: 70, height: 50 });
  for (const lossless of ['0', '1'])
    expect(pictureSize(draw('-c:v', 'libwebp', '-lossless', lossless, '-f', 'webp'))).toEqual({
      type: 'webp',
      width: 70,
      height: 50,
    });
  expect(pictureSize(draw('-f', 'mjpeg').subarray(0, 30))).toBeUndefined();
  expect(pictureSize(Buffer.from('GIF89a no picture of these kinds'))).toBeUndefined();
});
