import { copyFile, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import { renameWithRetry } from '#node/files/rename-with-retry.ts';
import { replaceFile } from '#node/files/replace-file.ts';
import type { DownloadCallbacks } from './callbacks.ts';
import { mirrorLockUrls } from './pypi-mirror.ts';
import { errorSummary } from './transient-download.ts';

/** Addresses of packages in the lock, with the local files that hold them already. */
export type LocalWheels = ReadonlyMap<string, string>;

export interface LockedSync {
  project: string;
  mirror: string | null;
  wheels: LocalWheels;
  sources: RuntimeSources;
  signal: AbortSignal;
  callbacks: DownloadCallbacks;
}

/** The lock with the packages that are here already taken from the disk. */
const localizeLockUrls = (lock: string, wheels: LocalWheels): string =>
  lock.replace(/(?<=url = ")[^"\n]+(?=")/g, (url) => wheels.get(url) ?? url);

/**
 * Runs `sync` with the lock's addresses led to the mirror and to local files, and without them when that fails. uv
 * checks every file against the lock's hashes, wherever it comes from. The lock is as before afterwards.
 */
export async function syncLockedWithMirror(
  sync: () => Promise<unknown>,
  { project, mirror, wheels, sources, signal, callbacks: { log, pypiHost } }: LockedSync,
): Promise<void> {
  const path = join(project, 'uv.lock');
  const starting = mirror === null && wheels.size === 0 ? '' : await readFile(path, 'utf8');
  const local = localizeLockUrls(starting, wheels);
  const mirrored = mirrorLockUrls(local, mirror, sources);
  if (mirrored === starting) {
    await sync();
    return;
  }

  /** False when it failed and there is another way to try. */
  const syncsWith = async (lock: string, otherwise: (reason: string) => string) => {
    await replaceFile(path, lock);
    try {
      await sync();
      return true;
    } catch (error) {
      if (signal.aborted) throw error;
      log(otherwise(errorSummary(error)));
      return false;
    }
  };

  const origin = new URL(sources.packageFiles).host;
  // Moved back in the end, which also works on a disk that the sync has filled.
  const kept = `${path}.kept`;
  await copyFile(path, kept);
  try {
    if (mirror !== null && mirrored !== local) {
      const { host } = new URL(mirror);
      log(
        `PyPI downloads: ${host} (regional mirror of ${origin}). ` +
          'PyTorch wheels still download from their own index; it has no mirror.',
      );
      pypiHost(host);
      if (await syncsWith(mirrored, (reason) => `Mirror download failed (${reason}); retrying from ${origin}.`)) return;
      pypiHost(origin);
    }
    const withoutWheels = (reason: string) =>
      `Install from the pre-downloaded wheels failed (${reason}); letting uv download them.`;
    if (local !== starting && (await syncsWith(local, withoutWheels))) return;
    await copyFile(kept, path);
    await sync();
  } finally {
    await renameWithRetry(kept, path);
  }
}
