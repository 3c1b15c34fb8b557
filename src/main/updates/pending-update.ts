import { readFile, rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { compareAppVersions } from './versions.ts';

const ARTIFACT_VERSION = /-(\d+\.\d+\.\d+(?:-beta\.\d+)?)-(?:mac|win|linux)-/;

export const pendingUpdateVersion = (fileName: string): string | undefined => ARTIFACT_VERSION.exec(fileName)?.[1];

export const updateInfoFile = (folder: string): string => join(folder, 'update-info.json');

const codeOf = (error: unknown) => {
  const { code, name } = error as Partial<NodeJS.ErrnoException>;
  return typeof code === 'string' ? code : (name ?? 'unknown');
};

/**
 * Removes a loaded update that is installed by now. What is newer, or isn't clearly an update of this application,
 * stays. True when something was removed.
 */
export async function removeStalePendingUpdate(folder: string, currentVersion: string): Promise<boolean> {
  let fileName: unknown;
  try {
    ({ fileName } = JSON.parse(await readFile(updateInfoFile(folder), 'utf8')) as { fileName?: unknown });
  } catch (error) {
    if (codeOf(error) !== 'ENOENT') console.warn(`[updater] unreadable pending update info: ${codeOf(error)}`);
    return false;
  }
  if (typeof fileName !== 'string' || basename(fileName) !== fileName) return false;
  const version = pendingUpdateVersion(fileName);
  if (version === undefined || compareAppVersions(version, currentVersion) > 0) return false;
  try {
    await rm(folder, { recursive: true, force: true });
    return true;
  } catch (error) {
    console.warn(`[updater] could not remove the installed update download: ${codeOf(error)}`);
    return false;
  }
}
