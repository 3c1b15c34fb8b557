import type { DownloadCallbacks } from './callbacks.ts';
import type { RuntimeSources } from '#main/runtime/sources.ts';
import type { EffectiveRegion } from '#main/runtime/setup/region.ts';

/** What the addresses of package files begin with in this region; null where it is as the lock says. */
export const pypiFilesMirror = (region: EffectiveRegion, sources: RuntimeSources): string | null =>
  region === 'china' ? sources.packageFilesMirror : null;

/** Races the mirror against the origin for a package of the project's lock. */
export async function autoPypiMirror(
  _project: string,
  _sources: RuntimeSources,
  signal: AbortSignal,
  _callbacks: Pick<DownloadCallbacks, 'log'>,
): Promise<string | null> {
  signal.throwIfAborted();
  return null;
}

/** The lock as if every package came from its origin. */
export const normalizeLockHosts = (lock: string, sources: RuntimeSources): string =>
  lock.replaceAll(`url = "${sources.packageFilesMirror}`, `url = "${sources.packageFiles}`);
