import { rename } from 'node:fs/promises';
import { join } from 'node:path';

/**
 * How the names begin of what the host notes about a backend's library. A Python of the person's own that runs in the
 * built-in service's place has notes apart: neither can read the other's library, and so must not be led to it.
 */
export type NotesPrefix = '' | 'python-';

const NOTES = ['data-folder.json', 'left-libraries.json'];
const asideName = (name: string) => `other-${name}`;
const pythonName = (name: string) => `python-${name}`;
export const NOTES_ASIDE = NOTES.flatMap((name) => [pythonName(name), asideName(name)]);

async function moveIfThere(from: string, to: string): Promise<void> {
  try {
    await rename(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
}

/** Earlier versions had the notes of the backend that ran under the usual names, and put the other one's aside. */
export async function sortExchangedNotes(userData: string, { ranPython }: { ranPython: boolean }): Promise<void> {
  for (const name of NOTES) {
    const [usual, aside, ofPython] = [name, asideName(name), pythonName(name)].map((file) => join(userData, file));
    if (ranPython) await moveIfThere(usual!, ofPython!);
    await moveIfThere(aside!, ranPython ? usual! : ofPython!);
  }
}
