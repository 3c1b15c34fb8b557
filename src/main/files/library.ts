import { join } from 'node:path';
import { readJson } from '#node/files/read-json.ts';
import { anyRecord, soundList } from '#shared/utils/stored.ts';

/** Every backend makes one of these when it first starts in a folder. */
const MARKS = ['kestrane.db', 'kestrane.backup'];

/** Lists that the first versions have left without a mark, each with a field that tells them from anybody else's. */
const LISTS = {
  'voices/voices.json': 'locked_audio_path',
  'outputs/takes.json': 'generation_time',
  'outputs/finished-books.json': 'duration_s',
  'dub_projects/projects.json': 'updated_at',
  'batch/films.json': 'preserve_bg',
  'calls/calls.json': 'to_masked',
  'imports/imports.json': 'character',
};

const list = soundList(anyRecord);

/**
 * Whether a backend has kept its data in this folder. Folders named "voices" or "outputs" prove nothing: anybody may have
 * some, and what lies in a library can be removed. `names`: what is in the folder.
 */
export const isLibrary = (folder: string, names: readonly string[]): boolean =>
  names.some((name) => MARKS.includes(name)) ||
  Object.entries(LISTS).some(
    ([path, field]) =>
      names.includes(path.split('/')[0]!) && readJson(join(folder, path), list)?.some((entry) => field in entry),
  );
