import * as longformRoutes from '#shared/wire/routes/longform.ts';
import { apiFetch } from '../api/client.ts';
import { readStoredList, writeStored } from '../storage/stored-text.ts';
import { longformSession } from './longform-session.ts';
import { findLostBooks } from './lost-books.ts';
import { projectLibrary } from './project-library.ts';

const KEY = 'ondrelle.longform.imported-sounds';

/** The backend's name for the sound that came with an imported book; one that was made here has none. */
const idOf = (output: string): string | undefined => /^books\/([0-9a-f-]{36})\//.exec(output)?.[1];

const write = (outputs: readonly string[]) => writeStored(KEY, JSON.stringify(outputs));

/** For a book that has just been saved among the projects: nothing but this page knows who needs its sound. */
export function noteImportedSound(output: string): void {
  if (idOf(output)) write([...readStoredList(KEY), output]);
}

/** Removes the sounds that neither a saved project nor an open document has any more. */
export async function clearImportedSounds(): Promise<void> {
  const noted = readStoredList(KEY);
  if (noted.length === 0) return;
  // Books that can still be restored need theirs.
  if ((await findLostBooks()).length > 0) return;
  const saved = await projectLibrary.list();
  for (const output of noted) {
    const drafts = [...saved.map(({ draft }) => draft), ...Object.values(longformSession.getState().drafts)];
    if (drafts.some((draft) => draft.output === output)) continue;
    try {
      await apiFetch(longformRoutes.removeImported, { path: { id: idOf(output)! } });
    } catch {
      // The backend may be away: the next visit tries again.
      continue;
    }
    write(readStoredList(KEY).filter((other) => other !== output));
  }
}
