/*
 * Clears away a downloaded update once the running version has caught up with it. The folder's
 * update-info.json names the downloaded file, the version is cut out of that name, and the folder
 * goes as a whole. An unreadable record or a name without a version leaves it alone.
 */
import { rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import * as v from 'valibot';
import { hostFile } from '#main/files/host-file.ts';
import { growing, ifSound } from '#shared/utils/stored.ts';
import { compareAppVersions } from './versions.ts';

/**
 * "App-1.2.0-beta.3-mac-arm64.zip" gives "1.2.0-beta.3"; the version has to stand directly before
 * the system.
 */
const ARTIFACT_VERSION = /-(\d+\.\d+\.\d+(?:-beta\.\d+)?)-(?:mac|win|linux)-/;

const pendingUpdateVersion = (fileName: string): string | undefined => ARTIFACT_VERSION.exec(fileName)?.[1];

const updateInfo = growing({ fileName: v.string(), sha512: ifSound(v.string()) });
export const updateInfoFile = (folder: string) => hostFile(join(folder, 'update-info.json'), updateInfo);

const codeOf = (error: unknown) => {
  const { code, name } = error as Partial<NodeJS.ErrnoException>;
  return typeof code === 'string' ? code : (name ?? 'unknown');
};

/**
 * Removes a loaded update that is installed by now. What is newer, or isn't clearly an update of this application,
 * stays. True when something was removed.
 */
export async function removeStalePendingUpdate(folder: string, currentVersion: string): Promise<boolean> {
  let fileName: string | undefined;
  try {
    fileName = updateInfoFile(folder).read()?.fileName;
  } catch (error) {
    console.warn(`[updater] unreadable pending update info: ${codeOf(error)}`);
  }
  // A name that carries a folder, such as "../App-1.0.0-mac-x", isn't a plain file name and isn't
  // acted on.
  if (fileName === undefined || basename(fileName) !== fileName) return false;
  const version = pendingUpdateVersion(fileName);
  // Equal counts as installed: with 1.2.0 running, a loaded 1.2.0 goes and 1.2.1 stays.
  if (version === undefined || compareAppVersions(version, currentVersion) > 0) return false;
  try {
    await rm(folder, { recursive: true, force: true });
    return true;
  } catch (error) {
    console.warn(`[updater] could not remove the installed update download: ${codeOf(error)}`);
    return false;
  }
}
