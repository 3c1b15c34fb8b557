import { randomUUID } from 'node:crypto';
import { readdirSync } from 'node:fs';
import { access, mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

/** Hidden, beside the wanted file. */
export const partialOf = (path: string): string => join(dirname(path), `.${basename(path)}.${randomUUID()}.partial`);
export const isPartial = (path: string) => /^\..*\.partial$/s.test(basename(path));

/** Holds a note of each file that is being written: whoever is killed can't remove it, and it is hidden. */
let notes: string | undefined;

/** Removes what the last run had to leave behind. Only for the sole instance: the files of another are still growing. */
export async function removeUnfinishedFiles(folder: string): Promise<void> {
  notes = folder;
  let left: string[] = [];
  try {
    // At once, so that no note of this run is among them.
    left = readdirSync(folder);
  } catch {
    // Nothing has ever been noted.
  }
  for (const note of left) {
    // The next start tries again what can't be removed now.
    await removeNoted(join(folder, note)).catch(() => {});
  }
}

async function removeNoted(note: string): Promise<void> {
  const path = await readFile(note, 'utf8');
  if (isPartial(path)) {
    // Fails while its drive isn't connected.
    await access(dirname(path));
    await rm(path, { force: true });
  }
  await rm(note);
}

/** Gives what takes the note back. */
export async function noteUnfinishedFile(path: string): Promise<() => Promise<void>> {
  if (!notes) return async () => {};
  const note = join(notes, randomUUID());
  try {
    await mkdir(notes, { recursive: true, mode: 0o700 });
    await writeFile(note, path, { mode: 0o600 });
  } catch {
    // Where there is no room for a note, there may still be some for the file: it can be on another disk.
  }
  return () => rm(note, { force: true }).catch(() => {});
}
