/*
 * Keeps recordings that the user uploads or fetches from the web, and makes voices out of them.
 * Both kinds of sound pass through one step that converts, measures and stores them. Saving as a
 * voice learns from the stored sound, copies it among the voices and only then lists the new
 * profile.
 */
import { copyFile } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { replaceWhole } from '#node/files/replace-whole.ts';
import type { ImportedVoice } from '#shared/wire/gallery.ts';
import * as routes from '#shared/wire/routes/gallery.ts';
import { file, keptList } from '../http/reply.ts';
import type { Call } from '../http/route.ts';
import { serve } from '../http/serve.ts';
import { Upload } from '../http/upload.ts';
import { fetchSound, searchFilms } from '../media/links.ts';
import { notFound, Refusal } from '../refusal.ts';
import { readableClip } from '../sound/readable-sound.ts';
import { cloneVoice } from '../studio/clone-voice.ts';
import { SoundFile } from '../sound/sound-file.ts';
import { writeVoice } from '../speech/voice.ts';
import type { Import } from '../state/imports.ts';
import { newProfile } from '../studio/voices.ts';
import { say } from '../texts.ts';

/** What an engine can learn a voice from; more of it would only cost time. */
const LONGEST_CLIP_S = 75;
/**
 * Ten minutes at most for one fetch. That is above the limit for a voice, so a long recording can
 * be kept here but not saved as a voice as it is.
 */
const LONGEST_FETCHED_S = 600;

/**
 * The file field stays on this side; callers reach the sound through the preview route.
 */
function present(kept: Import): ImportedVoice {
  const { file: _, ...entry } = kept;
  return entry;
}

function find({ service, params }: Call) {
  const entry = service.imports.find(params['id'] ?? '');
  if (!entry) throw notFound(say('Recording not found'));
  return entry;
}

type About = Pick<Import, 'name' | 'character' | 'description' | 'category'>;

/** The sound of a recording or film joins the user's own. */
async function keep({ service, signal }: Call, source: string, about: About) {
  // Conversion comes before measuring and storing, so the duration belongs to the file that is
  // really kept. A sound that cannot be measured is stored with a duration of 0.
  const path = await readableClip(source, signal);
  const duration = (await SoundFile.open(path, ({ seconds }) => seconds)) ?? 0;
  const entry = await service.imports.add({ ...about, duration }, '.wav', (to) => new Upload('', path, 0).keepAs(to));
  return present(entry);
}

export const gallery = serve(routes, {
  list: ({ service: { imports } }) => keptList(imports.list.map(present), imports),

  // A blank name gives way to the name of the file without its ending: "talk.mp3" becomes "talk".
  add: (call, { audio, name, category = 'import', character = '', description = '' }) =>
    keep(call, audio.path, { name: name?.trim() || parse(audio.name).name, category, character, description }),

  preview: (call) => file(call.service.imports.soundOf(find(call)), 'audio/wav'),

  saveAsVoice: async (call) => {
    const { service, signal, query } = call;
    const entry = find(call);
    // Checked before the costly learning starts. Exactly 75 seconds still passes.
    if (entry.duration > LONGEST_CLIP_S)
      throw new Refusal(
        422,
        say('This recording is longer than {{most}} seconds. Trim it to the part you need first.', {
          most: LONGEST_CLIP_S,
        }),
      );
    const sound = service.imports.soundOf(entry);
    const voice = writeVoice(await cloneVoice(service, { path: sound, signal }));
    const profile = newProfile({ name: query.profile_name?.trim() || entry.name, kind: 'clone', voice });
    // A copy: the voice outlives the recording.
    const name = service.voices.newName(profile.id, 'clip', '.wav');
    // The clip is written before the profile is added. If copying fails, no voice is listed that
    // points to a missing file.
    await replaceWhole(service.voices.pathOf(name), (draft) => copyFile(sound, draft));
    await service.voices.add({ ...profile, ref_audio_path: name });
    service.announce('profiles');
    return { profile_id: profile.id, name: profile.name };
  },

  remove: async (call) => {
    await call.service.imports.remove(find(call));
    return {};
  },

  searchFilms: async ({ service, query, signal }) => {
    // Missing or 0 means 10. Otherwise the number is held between 1 and 50: 80 becomes 50 and −3
    // becomes 1.
    const most = Math.min(Math.max(query.max_results || 10, 1), 50);
    const proxies = service.environment.proxyVariables;
    return { results: await searchFilms(query.query?.trim() ?? '', most, { signal, proxies }) };
  },

  addFromWeb: async (call) => {
    const { video_url = '', start_time = 0, duration, character_name = '', description = '', category } = call.query;
    const start = Math.max(start_time, 0);
    // Missing or 0 means 15 seconds, 0.5 is raised to 1 and 900 is cut to 600. A negative start
    // was already moved to 0.
    const seconds = Math.min(Math.max(duration || 15, 1), LONGEST_FETCHED_S);
    // The fetched sound lands in the folder of this call, and keep then makes the stored recording
    // from it.
    const path = join(await call.folder(), 'fetched');
    await fetchSound(video_url.trim(), { start, seconds }, path, {
      signal: call.signal,
      proxies: call.service.environment.proxyVariables,
    });
    // Fields of blanks only count as empty after trimming: the name becomes the word for an
    // import, the category "import".
    return await keep(call, path, {
      name: character_name.trim() || say('Import'),
      character: character_name.trim(),
      description: description.trim(),
      category: category?.trim() || 'import',
    });
  },
});
