/*
 * Takes in recordings, from an upload or from a film on the web, and makes voices of them. Both
 * ways in end in keep, which converts the source to readable sound, measures it and gives it to
 * the imports store. Preview, removal and voice making start from find, which turns an unknown id
 * away. A voice gets its own copy of the sound, so it does not depend on the recording afterwards.
 */
import { copyFile } from 'node:fs/promises';
import { join, parse } from 'node:path';
import type { FoundFilms, ImportedVoice, KeptVoice } from '#shared/wire/gallery.ts';
import { optional, text, upload } from '../http/fields.ts';
import { file, keptList } from '../http/reply.ts';
import { type Call, formRoute, route } from '../http/route.ts';
import { Upload } from '../http/upload.ts';
import { fetchSound, searchFilms } from '../media/links.ts';
import { notFound, Refusal } from '../refusal.ts';
import { readableSound } from '../speech/readable-sound.ts';
import { cloneVoice } from '../studio/clone-voice.ts';
import { SoundFile } from '../speech/sound-file.ts';
import { writeVoice } from '../speech/voice.ts';
import { replaceWhole } from '../state/draft.ts';
import type { Import } from '../state/imports.ts';
import { newProfile } from '../studio/voices.ts';

/** What an engine can learn a voice from; more of it would only cost time. */
const LONGEST_CLIP_S = 75;
/**
 * Ten minutes at most for one fetch. This is more than LONGEST_CLIP_S, so a stretch of 600 seconds
 * is kept but has to be trimmed before a voice can be made of it.
 */
const LONGEST_FETCHED_S = 600;

/**
 * Drops the file field and passes on everything else, so a field added to Import shows up in the
 * replies without a change here.
 */
function present(kept: Import): ImportedVoice {
  const { file: _, ...entry } = kept;
  return entry;
}

/**
 * Ends the request with not found when the id is unknown, so callers use the result without a
 * check of their own.
 */
function find({ service, params }: Call) {
  const entry = service.imports.find(params['id'] ?? '');
  if (!entry) throw notFound('Recording');
  return entry;
}

/**
 * What the caller of keep has to supply; keep works out the duration itself.
 */
type About = Pick<Import, 'name' | 'character' | 'description' | 'category'>;

/** The sound of a recording or film joins the user's own. */
async function keep({ service, signal }: Call, source: string, about: About) {
  // Converted before it is measured, so the duration belongs to the very file that is kept.
  const path = await readableSound(source, signal);
  // Where opening the file yields no length, 0 is kept, so 0 can also mean unknown.
  const duration = (await SoundFile.open(path, ({ seconds }) => seconds)) ?? 0;
  // The store calls back with the place it wants filled. The Upload has no name and is made only
  // for its keepAs, which brings the converted file there.
  const entry = await service.imports.add({ ...about, duration }, '.wav', (to) => new Upload('', path, 0).keepAs(to));
  return present(entry);
}

export const gallery = [
  route(
    'GET /gallery/voices',
    { summary: "The user's own recordings, newest first", guests: true },
    ({ service: { imports } }) => keptList(imports.list.map(present), imports),
  ),

  formRoute(
    'POST /gallery/upload',
    { summary: 'Add the sound of a recording or film', guests: true },
    {
      audio: upload,
      name: optional(text),
      category: optional(text),
      character: optional(text),
      description: optional(text),
    },
    (call, { audio, name, category = 'import', character = '', description = '' }) =>
      keep(call, audio.path, { name: name?.trim() || parse(audio.name).name, category, character, description }),
  ),

  route('GET /gallery/voices/{id}/preview', { summary: 'Hear a recording', guests: true }, (call) =>
    file(call.service.imports.soundOf(find(call)), 'audio/wav'),
  ),

  route(
    'POST /gallery/voices/{id}/save-as-profile',
    { summary: 'Make a voice of a recording', guests: true },
    async (call): Promise<KeptVoice> => {
      const { service, signal, query } = call;
      const entry = find(call);
      // Comes before the costly cloning. Exactly 75 seconds still passes, 75.1 is refused.
      if (entry.duration > LONGEST_CLIP_S)
        throw new Refusal(
          422,
          `This recording is longer than ${LONGEST_CLIP_S} seconds. Trim it to the part you need first.`,
        );
      const sound = service.imports.soundOf(entry);
      // Cloning comes before anything is stored, so a failure here leaves neither a clip nor a
      // profile behind.
      const voice = writeVoice(await cloneVoice(service, { path: sound, signal }));
      // A profile_name that is missing or only blanks falls back to the name of the recording.
      const profile = newProfile({ name: query.get('profile_name')?.trim() || entry.name, kind: 'clone', voice });
      // A copy: the voice outlives the recording.
      const name = service.voices.newName(profile.id, 'clip', '.wav');
      // The clip has to be in place before the profile is added, or the list would show a voice
      // whose ref_audio_path leads nowhere.
      await replaceWhole(service.voices.pathOf(name), (draft) => copyFile(sound, draft));
      await service.voices.add({ ...profile, ref_audio_path: name });
      service.announce('profiles');
      return { profile_id: profile.id, name: profile.name };
    },
  ),

  route(
    'DELETE /gallery/voices/{id}',
    { summary: 'Remove a recording; voices made of it stay', guests: true },
    async (call) => {
      await call.service.imports.remove(find(call));
      return {};
    },
  ),

  route(
    'POST /gallery/search/youtube',
    { summary: 'Look for films on the web', guests: true },
    async ({ service, query, signal }): Promise<FoundFilms> => {
      // Missing, 0 or not a number gives 10; -3 gives 1 and 200 gives 50.
      const most = Math.min(Math.max(Number(query.get('max_results')) || 10, 1), 50);
      return {
        results: await searchFilms(query.get('query')?.trim() ?? '', most, {
          signal,
          proxies: service.environment.proxyVariables,
        }),
      };
    },
  ),

  route('POST /gallery/download', 'Add a stretch of a film on the web', async (call) => {
    const asked = (name: string) => call.query.get(name)?.trim() ?? '';
    // A missing, unreadable or negative start means the beginning of the film.
    const start = Math.max(Number(asked('start_time')) || 0, 0);
    // Missing, 0 or unreadable gives 15 seconds; 0.5 is raised to 1 and 900 is cut to 600.
    const seconds = Math.min(Math.max(Number(asked('duration')) || 15, 1), LONGEST_FETCHED_S);
    const path = join(await call.folder(), 'fetched');
    await fetchSound(asked('video_url'), { start, seconds }, path, {
      signal: call.signal,
      proxies: call.service.environment.proxyVariables,
    });
    // Without a character_name the entry is called Import, while its character stays empty.
    return await keep(call, path, {
      name: asked('character_name') || 'Import',
      character: asked('character_name'),
      description: asked('description'),
      category: asked('category') || 'import',
    });
  }),
];
