import { readFile, stat } from 'node:fs/promises';
import { Upload } from '../http/upload.ts';
import { Refusal } from '../refusal.ts';
import type { Service } from '../service.ts';
import { readBody } from '../speech/body.ts';
import { isSpeakable } from '../speech/designed-voice.ts';
import { readVoice } from '../speech/voice.ts';
import { cloneVoice } from '../studio/clone-voice.ts';
import { lengthOf, LONGEST_CLIP_S, storeImage, toClip } from '../studio/voice-files.ts';
import { newProfile, type Profile } from '../studio/voices.ts';
import { say } from '../texts.ts';
import { type Bundle, FILES, VERSION, voiceFacts } from './read-bundle.ts';

/** A voice in one file, to keep or to give away. Consent belongs to the one who gave it and stays behind. */

const LARGEST = 100 * 2 ** 20;
/** All but the files. */
const ROOM_FOR_TEXTS = 2 ** 20;
const LONGEST_NAME = 100;

type VoiceFiles = Partial<Record<(typeof FILES)[number], string | null | undefined>>;

/** Makes only files that can be read again. */
export async function packVoice(profile: Profile, files: VoiceFiles, signal: AbortSignal): Promise<Buffer> {
  const sizes = await Promise.all(FILES.map(async (use) => (await sizeOf(files[use])) ?? 0));
  const lengths = [files.clip, files.locked].map(async (path) => ((await sizeOf(path)) ? lengthOf(path!, signal) : 0));
  const size = sizes.reduce((sum, bytes) => sum + Math.ceil(bytes / 3) * 4, ROOM_FOR_TEXTS);
  if (size > LARGEST || Math.max(...(await Promise.all(lengths))) > LONGEST_CLIP_S)
    throw new Refusal(
      413,
      say(
        'The recording of this voice is too long for a voice file. Export it without the recording, or replace that with a shorter one',
      ),
    );
  const packed = await Promise.all(
    FILES.map(async (use) => {
      const path = files[use];
      if (!path) return [];
      const data = await readFile(path, 'base64').catch(() => undefined);
      if (data === undefined && use === 'clip') throw new Refusal(503, say('This voice has no readable audio'));
      return data === undefined ? [] : [[use, { data }]];
    }),
  );
  const about = Object.fromEntries(
    (Object.keys(voiceFacts.entries) as (keyof Bundle['facts'])[]).map((key) => [key, profile[key]]),
  );
  return Buffer.from(JSON.stringify({ ondrelle_voice: VERSION, profile: about, ...Object.fromEntries(packed.flat()) }));
}

const sizeOf = async (path: string | null | undefined) =>
  path
    ? stat(path).then(
        ({ size }) => size,
        () => undefined,
      )
    : undefined;

const foreign = () => new Refusal(422, say('This is not a voice file, or it is damaged'));

/** The voice of a file that anybody may have made: nothing in it is believed unread. */
export async function unpackVoice(
  service: Service,
  file: Upload,
  folder: string,
  signal: AbortSignal,
  /** The one that it had, where others speak of it. */
  id?: string,
) {
  const { voices, workshop } = service;
  if (file.size > LARGEST) throw new Refusal(413, say('This voice file is too large. The limit is 100 MB'));
  const bundle = await workshop.run('readBundle', { path: file.path, folder }, signal);
  if (bundle === 'newer')
    throw new Refusal(422, say('This voice file was made by a newer version. Update first, then import it again'));
  if (!bundle) throw foreign();
  const { facts, files } = bundle;
  const { unlocked_seed = null, ...about } = facts;
  const name = toLabel(about.name);
  const { voice, locked_voice } = about;
  if (!name || !voice || !isSound(voice) || (locked_voice && !isSound(locked_voice)) || !files.clip) throw foreign();
  const profile = newProfile({
    ...(id && { id }),
    ...about,
    name,
    voice,
    language: toLabel(about.language) || 'Auto',
    seed: about.seed ?? null,
  });

  const own = await toSound(files.clip, signal);
  // Refuses what no voice could be cloned from here. A designed one was not made of its clip, and in a whisper nobody is heard.
  if (about.kind === 'clone' && !whispers(voice)) await cloneVoice(service, own);
  const kept = files.locked && (await toSound(files.locked, signal));
  if (files.image)
    profile.image_path = await storeImage(
      voices,
      profile.id,
      new Upload('image', files.image.path, files.image.size),
      signal,
    ).catch(withoutHugePicture);
  profile.ref_audio_path = await voices.store(profile.id, 'clip', own.file);
  if (kept && locked_voice) {
    profile.locked_audio_path = await voices.store(profile.id, 'locked', kept.file);
    profile.is_locked = true;
    profile.unlocked_seed = unlocked_seed;
  } else profile.locked_voice = null;
  return profile;
}

const whispers = (code: string) => {
  const { variant = '' } = readVoice(code) ?? {};
  return readBody(variant)?.whispers ?? variant.startsWith('whisper');
};

function isSound(code: string) {
  const voice = readVoice(code);
  return voice !== undefined && isSpeakable(voice);
}

const toSound = ({ path, size }: NonNullable<Bundle['files']['clip']>, signal: AbortSignal) =>
  toClip(new Upload('clip', path, size), signal);

/** A voice is more than its picture, which earlier versions took in any size. */
function withoutHugePicture(error: unknown): null {
  if (error instanceof Refusal && error.status === 413) return null;
  throw error;
}

/** Without line breaks, and without marks that would turn the words around it. */
export const toLabel = (text: string | null) =>
  Array.from((text ?? '').replaceAll(/\s+/g, ' ').replaceAll(/[\p{Cc}\p{Cs}\p{Bidi_Control}]/gu, ''))
    .slice(0, LONGEST_NAME)
    .join('')
    .trim();
