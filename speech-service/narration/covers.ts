import { existsSync } from 'node:fs';
import type { Upload } from '../http/upload.ts';
import { drawPicture, measurePicture } from '../media/pictures.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { say } from '../texts.ts';

const LARGEST = 50 * 2 ** 20;
/** Players show no more of it, and the picture is in every copy of the book. */
const BOX = { width: 1600, height: 3200 };
const NAME = /^[0-9a-f]{16}\.jpg$/;

/** Keeps a picture for the books that will have it, and gives the name that they ask for it by. */
export const storeCover = async ({ library }: Service, picture: Upload, signal: AbortSignal): Promise<string> =>
  library.covers.adopt(await drawCover(picture, signal), '.jpg');

/** A file beside the picture, as players can show it. */
export async function drawCover(picture: Upload, signal: AbortSignal): Promise<string> {
  if (picture.size > LARGEST) throw new Refusal(413, say('The picture is larger than 50 MB'));
  const size = await measurePicture(picture.path);
  if (!size || size.type === 'webp') throw new Refusal(415, say('The cover must be a PNG or JPEG file'));
  const drawn = `${picture.path}.jpg`;
  // A damaged one would otherwise be noticed only when the whole book is spoken.
  await drawPicture({ path: picture.path, type: size.type }, drawn, BOX, signal);
  return drawn;
}

/** A cover by the name that somebody gives for it, which may be any text. */
export function requireCover({ library }: Service, name: string): string {
  if (!NAME.test(name) || !existsSync(library.covers.pathOf(name)))
    throw new Refusal(409, say('The cover picture is no longer there. Choose it again, or remove it from the book'));
  return name;
}
