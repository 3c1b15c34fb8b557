/*
 * Lists the libraries that were left for another folder, and switches the backend to one of them.
 * The folder in use joins the list first, then the setting and the known folder change, and the
 * opened library leaves the list last. The running backend is not touched: the caller restarts it.
 */
import { join } from 'node:path';
import { isThere } from '#main/backend/left-libraries.ts';
import type { BackendSupervisor } from '#main/backend/supervisor.ts';
import { identityOf } from '#main/files/folder-identity.ts';
import { samePath } from '#main/files/paths.ts';
import { refusal, refusedPath } from '#shared/utils/known-failure.ts';
import type { OtherLibrary } from '#shared/wire/maintenance.ts';
import { planDataDirectorySetting, writeDataDirectorySetting } from '../data-directory-setting.ts';
import { isSafe } from './inspect.ts';

type Folders = Pick<BackendSupervisor, 'dataDirectory' | 'leftLibraries' | 'knownFolder' | 'runtime' | 'settingsFile'>;

/** What was left for another folder, whether or not it can be reached now. */
export const otherLibraries = ({ leftLibraries, dataDirectory }: Folders): Promise<OtherLibrary[]> =>
  Promise.all(
    leftLibraries.all
      .filter(({ path }) => !samePath(path, dataDirectory))
      .map(async (library) => ({
        path: library.path,
        there: await isThere(library),
        ...(library.missed && { missed: true as const }),
      })),
  );

/** The backend works in that folder from its next start on. The one that it leaves is offered in its place. */
export async function openLibrary(path: string, folders: Folders, home: string): Promise<void> {
  const { leftLibraries, dataDirectory, knownFolder, runtime, settingsFile } = folders;
  // From here on the listed entry's path counts, not the caller's spelling.
  const library = leftLibraries.all.find((left) => samePath(left.path, path));
  if (!library || !(await isThere(library))) throw refusal('library_away');
  if (!(await isSafe(library.path, home))) throw refusedPath('unsafe_path', library.path);
  const root = runtime?.storage;
  // With root `/r`, data in `/r/data` is listed together with its root; data elsewhere is listed
  // by path alone.
  const inRoot = root !== undefined && samePath(join(root, 'data'), dataDirectory);
  await leftLibraries.add({ path: dataDirectory, ...(inRoot && { root }) });

  // Such a library is opened by switching the storage root, so the setting is planned with null
  // instead of a path.
  const inChosenRoot = library.root !== undefined && runtime?.useStorage !== undefined;
  const setting = await planDataDirectorySetting(inChosenRoot ? null : library.path, settingsFile);
  await knownFolder.forget();
  await writeDataDirectorySetting(setting);
  if (inChosenRoot) runtime.useStorage!(library.root!);
  else await knownFolder.remember(library.path, await identityOf(library.path));
  // Last, so that a failure above leaves the library on the list to be chosen again.
  await leftLibraries.remove(library.path);
}
