import { readFile, rm, writeFile } from 'node:fs/promises';
import { createTurns } from '#shared/utils/in-turn.ts';
import { isTooLarge, type PictureSize, pictureSize } from '#shared/utils/picture-size.ts';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';
import { barePng } from './bare-png.ts';
import { convertMedia } from './media.ts';

/** Nothing for what is no PNG, JPEG or WebP. One that is too large to be drawn is refused unread. */
export async function measurePicture(path: string): Promise<PictureSize | undefined> {
  const picture = pictureSize(await readFile(path));
  if (picture && isTooLarge(picture))
    throw new Refusal(
      413,
      say('This picture is too large. Choose one with at most 10,000 points a side, or 7,000 with 16-bit colour'),
    );
  return picture;
}

/** Even one that is allowed may take half a gigabyte. */
const inTurn = createTurns();

/** Draws it anew as a JPEG file that fits into the box. A damaged one is refused. */
export async function drawPicture(
  from: { path: string; type: PictureSize['type'] },
  to: string,
  box: { width: number; height: number },
  signal: AbortSignal,
): Promise<void> {
  const within = `w='min(${box.width},iw)':h='min(${box.height},ih)':force_original_aspect_ratio=decrease`;
  const output = ['-frames:v', '1', '-vf', `scale=${within}`, '-pix_fmt', 'yuvj420p', '-q:v', '3', '-f', 'mjpeg'];
  const bare = from.type === 'png' ? `${to}.png` : undefined;
  try {
    if (bare) await writeFile(bare, barePng(await readFile(from.path)));
    const input = { path: bare ?? from.path, format: `${from.type}_pipe` as const };
    await inTurn(() => convertMedia(to, { inputs: [input], output, signal }));
  } catch (error) {
    if (error instanceof Refusal && error.status === 422)
      throw new Refusal(422, say('This picture is damaged and cannot be shown'), { docs_topic: 'INVALID_MEDIA_FILE' });
    throw error;
  } finally {
    if (bare) await rm(bare, { force: true });
  }
}
