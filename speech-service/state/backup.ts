import { copyFile, mkdir, readdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import * as v from 'valibot';
import { makeFolder } from '#node/files/make-folder.ts';
import { readJson } from '#node/files/read-json.ts';
import { ifSound } from '#shared/utils/stored.ts';
import { measure } from '../machine/disk.ts';
import { VERSION } from '../version.ts';

/** What people have made; the sound beside the lists never changes its form. */
const LISTED = [
  'voices',
  'outputs',
  'imports',
  'narration',
  'dub_jobs',
  'dub_projects',
  'batch',
  'calls',
  'pronunciation',
];

const backupMark = v.object({
  /** The version that keeps the data now. */
  version: v.string(),
  /** In seconds; none where there was nothing to copy. */
  created_at: ifSound(v.number()),
});

const placeIn = (dataDir: string) => join(dataDir, 'kestrane.backup');
const markIn = (place: string) => join(place, 'version.json');

const readMark = (place: string) => readJson(markIn(place), backupMark);

async function listsIn(dataDir: string): Promise<string[]> {
  const found = LISTED.map(async (folder) => {
    const names = await readdir(join(dataDir, folder), { recursive: true }).catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') return [];
      throw error;
    });
    return names.filter((name) => name.endsWith('.json')).map((name) => join(folder, name));
  });
  return (await Promise.all(found)).flat();
}

/** Before another version than the last one writes its first word, all lists are copied as that one has left them. */
export async function backUpLists(dataDir: string): Promise<void> {
  const place = placeIn(dataDir);
  if (readMark(place)?.version === VERSION) return;
  const draft = `${place}.new`;
  await rm(draft, { recursive: true, force: true });
  await mkdir(draft);
  const lists = await listsIn(dataDir);
  for (const list of lists) {
    await makeFolder(dirname(join(draft, list)));
    await copyFile(join(dataDir, list), join(draft, list));
  }
  const mark: v.InferOutput<typeof backupMark> = {
    version: VERSION,
    ...(lists.length > 0 && { created_at: Math.round(Date.now() / 1000) }),
  };
  await writeFile(markIn(draft), JSON.stringify(mark));
  await rm(place, { recursive: true, force: true });
  await rename(draft, place);
}

export async function findBackup(dataDir: string) {
  const path = placeIn(dataDir);
  const mark = readMark(path);
  return mark?.created_at ? { created_at: mark.created_at, path, size_bytes: (await measure(path)).bytes } : null;
}
