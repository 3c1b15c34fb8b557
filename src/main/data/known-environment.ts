import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { NOTES_ASIDE } from '#main/backend/library-notes.ts';
import { ownershipOf } from '#main/files/ownership.ts';
import { exists } from '#main/files/paths.ts';
import { RUNTIME_ENTRIES } from '#main/runtime/setup/runtime-entries.ts';
import { isAside } from '#node/files/json-file.ts';
import { isDraft } from '#node/files/replace-whole.ts';
import { isPartial } from '#node/files/unfinished-files.ts';

/** What the host keeps in the application's folder. The backend's data and models may lie there too, and have own lists. */
const STORED = [
  'account-avatar.json',
  'account.json',
  'backend-crashes.json',
  'backend.json',
  'cache/matplotlib',
  'cache/numba',
  'cloud-switches.json',
  'config/kestrane',
  'data-folder.json',
  'data-move-leftovers.json',
  'data-move.json',
  'dictation-deliveries.json',
  'dictation-shortcut.json',
  'instance.sock',
  'instance.sock.guard',
  'left-libraries.json',
  'main-process-errors.json',
  'opened-folder.json',
  'python-runtime-selection.json',
  'remote-backend.json',
  'repair-workspace.json',
  'runtime-folders.json',
  'runtime-location.json',
  'runtime-preferences.json',
  'saved-books',
  'security-scoped-directories.json',
  'setup.log',
  'speech.env',
  'terminal-command.json',
  'unfinished-files',
  'update',
  'updates.json',
  ...NOTES_ASIDE,
  ...RUNTIME_ENTRIES.map((entry) => `runtime/${entry}`),
];
/** Each instance that runs beside others has a browser profile of its own. */
const PROFILE = /^browser(-\d+)?$/;

/** A stored file that was being written, or has been put aside. */
const isLeftOver = (name: string) =>
  isPartial(name) || ((isDraft(name) || isAside(name)) && STORED.some((stored) => name.startsWith(`${stored}.`)));

/** What is the application's in a folder that the user has named for it; undefined: all of it. */
export async function knownEnvironment(folder: string, home: string): Promise<string[] | undefined> {
  if ((await ownershipOf(folder, home)) === 'place') return undefined;
  const others = (await readdir(folder)).filter((name) => PROFILE.test(name) || isLeftOver(name));
  const paths = [...STORED, ...others].map((name) => join(folder, name));
  const present = await Promise.all(paths.map(exists));
  return paths.filter((_, index) => present[index]);
}
