import { existsSync } from 'node:fs';
import { open } from 'node:fs/promises';
import type { Upload } from '../http/upload.ts';
import { convertMedia } from '../media/media.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';

const LARGEST = 50 * 2 ** 20;
/** Players show no more of it, and the picture is in every copy of the book. */
const WIDEST = 1600;
const NAME = /^[0-9a-f]{16}\.jpg$/;

async function formatOf({ path }: Upload) {
  const file = await open(path);
  try {
    const { buffer } = await file.read(Buffer.alloc(4), 0, 4, 0);
    if (buffer.toString('latin1') === '\x89PNG') return 'png_pipe';
    return buffer.toString('latin1', 0, 3) === '\xff\xd8\xff' ? 'jpeg_pipe' : undefined;
  } finally {
    await file.close();
  }
}

/** Keeps a picture for the books that will have it, and gives the name that they ask for it by. */
export const storeCover = async ({ library }: Service, picture: Upload, signal: AbortSignal): Promise<string> =>
  library.covers.adopt(await drawCover(picture, signal), '.jpg');

/** A file beside the picture, as players can show it. */
export async function drawCover(picture: Upload, signal: AbortSignal): Promise<string> {
  if (picture.size > LARGEST) throw new Refusal(413, 'The picture is larger than 50 MB');
  const format = await formatOf(picture);
  if (!format) throw new Refusal(415, 'The cover must be a PNG or JPEG file');
  const drawn = `${picture.path}.jpg`;
  const size = ['-vf', `scale='min(${WIDEST},iw)':-2`, '-pix_fmt', 'yuvj420p', '-q:v', '3'];
  try {
    // A damaged one would otherwise be noticed only when the whole book is spoken.
    const output = ['-frames:v', '1', ...size, '-f', 'mjpeg'];
    await convertMedia(drawn, { inputs: [{ path: picture.path, format }], output, signal });
  } catch (error) {
    if (error instanceof Refusal && error.status === 422)
      throw new Refusal(422, 'This picture is damaged and cannot be shown', { docs_topic: 'INVALID_MEDIA_FILE' });
    throw error;
  }
  return drawn;
}

/** A cover by the name that somebody gives for it, which may be any text. */
export function requireCover({ library }: Service, name: string): string {
  if (!NAME.test(name) || !existsSync(library.covers.pathOf(name)))
    throw new Refusal(409, 'The cover picture is no longer there. Choose it again, or remove it from the book');
  return name;
}
