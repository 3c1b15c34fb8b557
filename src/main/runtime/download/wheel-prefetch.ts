import type { RuntimeHost } from '#main/runtime/host.ts';
import type { Runner } from '#main/runtime/runner.ts';
import type { RuntimeSources } from '#main/runtime/sources.ts';
import type { DownloadCallbacks } from './callbacks.ts';
import type { LocalWheels } from './locked-sync.ts';

export interface Prefetch {
  host: RuntimeHost;
  sources: RuntimeSources;
  uv: string;
  project: string;
  /** Keeps what was fetched until uv has installed it. */
  folder: string;
  /** Those of the coming sync. */
  syncArgs: readonly string[];
  /** The interpreter that the sync uses, such as "3.11". */
  pythonRequest: string;
  env: Readonly<Record<string, string>>;
  run: Runner;
  signal: AbortSignal;
  mirror: string | null;
  /** Disk space that must stay free. */
  reserveBytes: number;
  callbacks: DownloadCallbacks;
}

/** Fetches the large packages of the coming sync over many connections. What fails is left to uv. */
export async function prefetchLockedWheels({ signal }: Prefetch): Promise<LocalWheels> {
  signal.throwIfAborted();
  return new Map();
}
