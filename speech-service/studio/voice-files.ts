/*
 * Prepares uploaded recordings and pictures to be kept with a saved voice, and gives the media
 * type for a file name. Sounds are told by their first bytes, pictures by measuring them. `toClip`
 * only hands back an `Upload`, while `storeImage` stores the picture and returns its new name;
 * neither changes the profile.
 */
import { open } from 'node:fs/promises';
import { extname } from 'node:path';
import { Upload } from '../http/upload.ts';
import { examineMedia } from '../media/media.ts';
import { drawPicture, measurePicture } from '../media/pictures.ts';
import { Refusal } from '../refusal.ts';
import { readableClip } from '../sound/readable-sound.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { say } from '../texts.ts';
import type { Voices } from './voices.ts';

/** A few seconds of speech are enough. */
export const LONGEST_CLIP_S = 30 * 60;
const LARGEST_IMAGE = 5 * 2 ** 20;
const LONGEST_SIDE = 4096;
const IMAGE_ENDINGS = { png: '.png', jpeg: '.jpg', webp: '.webp' } as const;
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
 * Case matters: `a.png` gives image/png, but `a.PNG` falls through to the last type.
 */
export const typeOf = (name: string) => SOUNDS[extname(name)] ?? IMAGES[extname(name)] ?? 'application/octet-stream';

/** The recording as players can play it. What it is comes from its first bytes, whatever the file was called. */
export async function toClip(recording: Upload, signal: AbortSignal) {
  const path = await readableClip(recording.path, signal, { longest: LONGEST_CLIP_S });
  const ending = path === recording.path ? '.wav' : soundEnding(await headOf(recording.path));
  // With a known ending the upload itself is kept, so an MP3 becomes `clip.mp3` while `path` leads
  // to the readable copy. Without one, that copy becomes `clip.wav`.
  const file = new Upload(`clip${ending ?? '.wav'}`, ending ? recording.path : path, recording.size);
  return { path, signal, file };
}

async function headOf(path: string) {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(64), 0, 64, 0);
    // Latin-1 makes one character of each byte, so raw bytes can be matched below.
    return buffer.toString('latin1', 0, bytesRead);
  } finally {
    await file.close();
  }
}

/** Nothing for what players may not know. */
function soundEnding(head: string) {
  if (head.startsWith('OggS')) return '.ogg';
  if (head.startsWith('fLaC')) return '.flac';
  // Without an ID3 tag, an MP3 starts with a frame header. The ranges leave out reserved version
  // and layer bits: ff fb matches, ff f1 (AAC in ADTS) doesn't.
  if (head.startsWith('ID3') || /^\xff[\xe2-\xe7\xf2-\xf7\xfa-\xff]/.test(head)) return '.mp3';
  if (head.startsWith('ftyp', 4)) return '.m4a';
  // Other Matroska files share these four bytes; the name of the format tells WebM apart.
  return head.startsWith('\x1a\x45\xdf\xa3') && head.includes('webm') ? '.webm' : undefined;
}

/** In seconds. */
export const lengthOf = async (path: string, signal: AbortSignal): Promise<number> =>
  (await SoundFile.open(path, (sound) => sound.seconds)) ?? (await examineMedia(path, signal)).seconds;

/** What it is comes from its first bytes, whatever the file was called. Larger than any page shows it, it is made smaller. */
export async function storeImage(voices: Voices, id: string, image: Upload, signal: AbortSignal) {
  if (image.size > LARGEST_IMAGE) throw new Refusal(413, say('The picture is larger than 5 MB'));
  const picture = await measurePicture(image.path);
  if (!picture) throw new Refusal(415, say('The picture must be a PNG, JPEG or WebP file'));
  const { type, width, height } = picture;
  // A side of exactly 4096 is still stored untouched; 4097 × 100 is redrawn.
  if (Math.max(width, height) <= LONGEST_SIDE) return voices.store(id, 'image', image, IMAGE_ENDINGS[type]);
  const smaller = `${image.path}.jpg`;
  await drawPicture({ path: image.path, type }, smaller, { width: LONGEST_SIDE, height: LONGEST_SIDE }, signal);
  // `image.name` may still end in `.png`, so the ending is given here.
  return voices.store(id, 'image', new Upload(image.name, smaller, 0), '.jpg');
}
