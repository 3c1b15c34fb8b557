import { rename } from 'node:fs/promises';
import { join } from 'node:path';

/** What the host has noted about the library of the backend that runs. */
const NOTES = ['data-folder.json', 'left-libraries.json'];

const asideName = (name: string) => `other-${name}`;
export const NOTES_ASIDE = NOTES.map(asideName);

async function moveIfThere(from: string, to: string): Promise<void> {
  try {
    await rename(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
}

/**
 * Puts the notes aside and takes back those of the other backend, which runs from the next start on: neither can read
 * the other's library, and so must not be led to it.
 */
export async function exchangeNotes(userData: string): Promise<void> {
  for (const name of NOTES) {
    const [own, aside] = [join(userData, name), join(userData, asideName(name))];
    await moveIfThere(own, `${own}.exchanged`);
    await moveIfThere(aside, own);
    await moveIfThere(`${own}.exchanged`, aside);
  }
}
