/*
 * Turns a saved voice into one JSON text and back, with its sounds and picture inside as base64.
 * Packing copies a fixed list of profile fields and whatever files can be read. Unpacking checks
 * size, version and fields first, then writes the files to the caller's `folder`, makes the sounds
 * playable and only then stores anything under the new profile's id. `TEXTS`, `SEEDS` and `FILES`
 * steer both directions, so a key added there is written and read alike.
 */
import { randomUUID } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { extname, join } from 'node:path';
import { fieldsOf, isRecord, parseRecord } from '#shared/utils/parse-record.ts';
import { Upload } from '../http/upload.ts';
import { Refusal } from '../refusal.ts';
import { readVoice } from '../speech/voice.ts';
import { storeImage, toClip } from './voice-files.ts';
import { newProfile, type Profile, type Voices } from './voices.ts';

/** A voice in one file, to keep or to give away. Consent belongs to the one who gave it and stays behind. */

const VERSION = 1;
const LARGEST = 100 * 2 ** 20;
/**
 * In characters, for each text field on its own.
 */
const LONGEST_TEXT = 20_000;

const TEXTS = [
  'name',
  'language',
  'ref_text',
  'instruct',
  'vd_states',
  'design_recipe',
  'voice',
  'locked_voice',
] as const;
const SEEDS = ['seed', 'unlocked_seed'] as const;
const FILES = ['clip', 'locked', 'image'] as const;
type VoiceFiles = Partial<Record<(typeof FILES)[number], string | null | undefined>>;

export async function packVoice(profile: Profile, files: VoiceFiles): Promise<Buffer> {
  const packed = await Promise.all(
    FILES.map(async (use) => {
      const path = files[use];
      if (!path) return [];
      const data = await readFile(path, 'base64').catch(() => undefined);
      // Without its clip a voice is worth nothing, so this stops the export; an unreadable locked
      // take or picture is merely left out.
      if (data === undefined && use === 'clip') throw new Refusal(503, 'This voice has no readable audio');
      return data === undefined ? [] : [[use, { ending: extname(path), data }]];
    }),
  );
  const about = Object.fromEntries([...TEXTS, 'kind' as const, ...SEEDS].map((key) => [key, profile[key]]));
  // Each file gave an empty list or a list with one pair; flattening one level leaves just the
  // pairs, such as "clip" with its ending and data.
  return Buffer.from(JSON.stringify({ ondrelle_voice: VERSION, profile: about, ...Object.fromEntries(packed.flat()) }));
}

const foreign = () => new Refusal(422, 'This is not a voice file, or it is damaged');

/** The voice of a file that anybody may have made: nothing in it is believed unread. */
export async function unpackVoice(voices: Voices, file: Upload, folder: string, signal: AbortSignal): Promise<Profile> {
  if (file.size > LARGEST) throw new Refusal(413, 'This voice file is too large. The limit is 100 MB');
  const bundle = parseRecord(await file.text());
  const { ondrelle_voice: version, profile: given } = bundle;
  // Has to come before the check for equality, which would call a file of version 2 damaged
  // instead of asking for an update.
  if (typeof version === 'number' && version > VERSION)
    throw new Refusal(422, 'This voice file was made by a newer version. Update first, then import it again');
  if (version !== VERSION || !isRecord(given)) throw foreign();
  const about = Object.fromEntries(
    TEXTS.map((key) => {
      const text = given[key] ?? null;
      if (text !== null && (typeof text !== 'string' || text.length > LONGEST_TEXT)) throw foreign();
      return [key, text];
    }),
  ) as Pick<Profile, (typeof TEXTS)[number]>;
  const { voice, locked_voice } = about;
  if (!about.name?.trim() || !voice || !readVoice(voice) || (locked_voice && !readVoice(locked_voice))) throw foreign();
  // A seed such as 1.5 or "7" counts as absent rather than spoiling the file.
  const [seed = null, unlocked_seed] = SEEDS.map((key) =>
    Number.isSafeInteger(given[key]) ? Number(given[key]) : undefined,
  );
  const profile = newProfile({
    ...about,
    language: about.language || 'Auto',
    kind: given['kind'] === 'design' ? 'design' : 'clone',
    seed,
  });

  const unpack = async (use: (typeof FILES)[number]) => {
    const { ending, data } = fieldsOf(bundle[use]);
    if (typeof data !== 'string') return undefined;
    const content = Buffer.from(data, 'base64');
    // The name on disk is random and the ending from the bundle goes only into the upload's name,
    // so nothing in the file can choose a path.
    const path = join(folder, randomUUID());
    await writeFile(path, content);
    return new Upload(`${use}${typeof ending === 'string' ? ending : ''}`, path, content.length);
  };
  const [clip, locked, image] = await Promise.all(FILES.map(unpack));
  if (!clip) throw foreign();
  // Both sounds are converted before the first `store`, so one that fails here leaves nothing
  // behind among the voices.
  const own = (await toClip(clip, signal)).file;
  const kept = locked && (await toClip(locked, signal)).file;
  if (image) profile.image_path = await storeImage(voices, profile.id, image);
  profile.ref_audio_path = await voices.store(profile.id, 'clip', own);
  // A lock needs its sound and its voice code together; with either missing the profile stays
  // unlocked and the code is dropped.
  if (kept && locked_voice) {
    profile.locked_audio_path = await voices.store(profile.id, 'locked', kept);
    profile.is_locked = true;
    profile.unlocked_seed = unlocked_seed ?? null;
  } else profile.locked_voice = null;
  return profile;
}
