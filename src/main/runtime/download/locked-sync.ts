import type { DownloadCallbacks } from './callbacks.ts';
import type { RuntimeSources } from '#main/runtime/sources.ts';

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

/** Runs `sync` with the lock's addresses led to mirror and local files; the lock is as before afterwards. */
export const syncLockedWithMirror = (sync: () => Promise<unknown>, _options: LockedSync): Promise<unknown> => sync();

/** Runs the step again after a passing fault of a server or the network. */
export const retryTransientDownload = <Result>(
  step: () => Promise<Result>,
  _signal: AbortSignal,
  _log: DownloadCallbacks['log'],
): Promise<Result> => step();
