/*
 * Puts a packed text chunk behind the header of a PNG and a second whole PNG after its end, and
 * expects barePng to give the same bytes as for the plain picture. ffmpeg then decodes that
 * result, so it must still be a readable image.
 */
import { execFileSync } from 'node:child_process';
import { crc32, deflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { barePng } from '#speech/media/bare-png.ts';

test('of a PNG only the picture is drawn: a packed text beside it may unpack to gigabytes', () => {
  const picture = execFileSync(
    'ffmpeg',
    '-v error -f lavfi -i color=red:s=8x8 -frames:v 1 -c png -f image2pipe -'.split(' '),
  );
  const body = Buffer.concat([Buffer.from('zTXtnote\0\0', 'latin1'), deflateSync(Buffer.alloc(2 ** 20))]);
  const around = Buffer.alloc(8);
  // The length leaves out the four type bytes, while the checksum covers them.
  around.writeUInt32BE(body.length - 4, 0);
  around.writeUInt32BE(crc32(body), 4);
  const text = Buffer.concat([around.subarray(0, 4), body, around.subarray(4)]);
  // After the signature and the header.
  const [head, rest] = [picture.subarray(0, 33), picture.subarray(33)];
  const bare = barePng(picture);
  expect(barePng(Buffer.concat([head, text, rest, picture]))).toEqual(bare);
  const pixels = execFileSync('ffmpeg', '-v error -f png_pipe -i - -f rawvideo -'.split(' '), { input: bare });
  expect(pixels).toHaveLength(8 * 8 * 3);
});
