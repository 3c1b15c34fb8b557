/*
 * Prepares the sounds and pictures of a voice for keeping and tells the media type to serve them
 * with. Sounds are judged by the ending of their name, pictures by their content.
 */
import { extname } from 'node:path';
import { Upload } from '../http/upload.ts';
import { Refusal } from '../refusal.ts';
import { readableSound } from '../speech/readable-sound.ts';
import type { Voices } from './voices.ts';

const LARGEST_IMAGE = 5 * 2 ** 20;
const IMAGES: Record<string, string> = { '.png': 'image/png', '.jpg': 'image/jpeg', '.webp': 'image/webp' };
const SOUNDS: Record<string, string> = {
  '.wav': 'audio/wav',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.opus': 'audio/ogg',
  '.flac': 'audio/flac',
  '.m4a': 'audio/mp4',
  '.mp4': 'audio/mp4',
  '.webm': 'audio/webm',
};

/**
 * Endings are matched in lower case only; whatever is in neither table is served as plain bytes.
 */
export const typeOf = (name: string) => SOUNDS[extname(name)] ?? IMAGES[extname(name)] ?? 'application/octet-stream';

/** The recording as players can play it. */
export async function toClip(recording: Upload, signal: AbortSignal) {
  // Runs for playable recordings too: callers get the readable `path` as well, while `file` stays
  // the original unless its ending is unknown.
  const path = await readableSound(recording.path, signal);
  const playable = extname(recording.name).toLowerCase() in SOUNDS;
  return { path, signal, file: playable ? recording : new Upload('clip.wav', path, recording.size) };
}

/** The picture's ending comes from its first bytes, whatever the file was called. */
export async function storeImage(voices: Voices, id: string, image: Upload) {
  if (image.size > LARGEST_IMAGE) throw new Refusal(413, 'The picture is larger than 5 MB');
  // Latin-1 gives one character per byte, so signatures compare as text. In WebP, bytes 0 to 3 are
  // RIFF, 4 to 7 a size and 8 to 11 WEBP, hence the cut at 12.
  const head = (await image.bytes()).toString('latin1', 0, 12);
  const ending = head.startsWith('\x89PNG')
    ? '.png'
    : head.startsWith('\xff\xd8\xff')
      ? '.jpg'
      : head.startsWith('RIFF') && head.endsWith('WEBP')
        ? '.webp'
        : undefined;
  if (!ending) throw new Refusal(415, 'The picture must be a PNG, JPEG or WebP file');
  return voices.store(id, 'image', image, ending);
}
