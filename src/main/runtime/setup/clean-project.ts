import { rm } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { backendDataDir, type DataDirectoryHost } from '#main/backend/data-directory.ts';
import { samePath, within } from '#main/files/paths.ts';
import { promoteLegacyRuntimeCaches } from '#main/runtime/install/staging.ts';
import type { RuntimeLocationStore } from './runtime-location.ts';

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
  const pickedWithIt = location.isStored(dirname(project)) && location.stored?.existing?.includes('project');
  if (pickedWithIt || holdsUsersData(project, host)) return false;
  await promoteLegacyRuntimeCaches(project);
  await rm(project, { recursive: true, force: true, maxRetries: 5 });
  return true;
}

/** Voices and models can be kept in a folder that is named as one inside the project. */
export function holdsUsersData(project: string, host: Omit<DataDirectoryHost, 'cwd'>): boolean {
  const models = host.env['KESTRANE_CACHE_DIR']?.trim();
  const kept = [backendDataDir({ ...host, cwd: project }), ...(models ? [resolve(project, models)] : [])];
  return kept.some((folder) => within(folder, project));
}
