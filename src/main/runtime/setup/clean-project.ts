import { rm } from 'node:fs/promises';
import { dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';
import { backendDataDir, type DataDirectoryHost } from '#main/backend/data-directory.ts';
import { promoteLegacyRuntimeCaches } from '#main/runtime/install/staging.ts';
import { samePath, type RuntimeLocationStore } from './runtime-location.ts';

const isWithin = (folder: string, path: string) => {
  const inside = relative(folder, path);
  return !isAbsolute(inside) && inside !== '..' && !inside.startsWith(`..${sep}`);
};

/** Throws unless this application may empty the project. */
export function assertOwnProject(project: string, location: RuntimeLocationStore, platform: NodeJS.Platform): void {
  const root = dirname(project);
  if (!samePath(project, join(root, 'project'), platform)) {
    throw new Error('Runtime cleanup refused for an invalid project path');
  }
  if (!location.owns(root)) throw new Error('Runtime cleanup refused for an unowned environment');
}

/**
 * Removes the project and keeps its downloads. False: it was left, because something in it isn't the runtime's alone, such
 * as the user's voices.
 */
export async function removeProject(
  project: string,
  location: RuntimeLocationStore,
  host: Omit<DataDirectoryHost, 'cwd'>,
): Promise<boolean> {
  const models = host.env['KESTRANE_CACHE_DIR']?.trim();
  const kept = [backendDataDir({ ...host, cwd: project }), ...(models ? [resolve(project, models)] : [])];
  const pickedWithIt = location.isStored(dirname(project)) && location.stored?.existing?.includes('project');
  if (pickedWithIt || kept.some((folder) => isWithin(project, folder))) return false;
  await promoteLegacyRuntimeCaches(project);
  await rm(project, { recursive: true, force: true, maxRetries: 5 });
  return true;
}
