import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { RuntimeHost } from '#main/runtime/host.ts';
import type { Runner } from '#main/runtime/runner.ts';
import type { RuntimeSources } from '#main/runtime/sources.ts';
import type { DownloadCallbacks } from './callbacks.ts';
import type { LocalWheels } from './locked-sync.ts';
import { httpsRangeTransport } from './prefetch/byte-ranges.ts';
import { plannedWheels } from './prefetch/plan.ts';
import { prefetchWheels } from './prefetch/prefetch-wheels.ts';
import { pythonMinor } from './prefetch/wheel-tags.ts';

const DEFAULT_CONNECTIONS = 8;
const MAX_PREFETCH_CONNECTIONS = 16;
const DRY_RUN_TIMEOUT_MS = 300_000;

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

/** The connections for each package, from `KESTRANE_SETUP_CONNECTIONS`; fewer than 2 leave everything to uv. */
export function prefetchConnections(value: string | undefined): number {
  const asked = Number.parseInt(value ?? '', 10);
  return asked >= 0 ? Math.min(asked, MAX_PREFETCH_CONNECTIONS) : DEFAULT_CONNECTIONS;
}

/** Fetches the large packages of the coming sync over many connections. What fails is left to uv. */
export async function prefetchLockedWheels(options: Prefetch): Promise<LocalWheels> {
  const { host, sources, uv, project, folder, syncArgs, pythonRequest, env, run, signal, callbacks } = options;
  const connections = prefetchConnections(host.env['KESTRANE_SETUP_CONNECTIONS']);
  if (connections < 2) return new Map();
  let dryRun: string;
  try {
    dryRun = await run(uv, ['-v', ...syncArgs, '--dry-run'], project, env, {
      quiet: true,
      timeoutMs: DRY_RUN_TIMEOUT_MS,
    });
  } catch {
    signal.throwIfAborted();
    return new Map();
  }
  const lock = await readFile(join(project, 'uv.lock'), 'utf8').catch(() => '');
  const planned = plannedWheels(lock, dryRun, { ...host, pythonMinor: pythonMinor(pythonRequest) });
  if (planned.length === 0) return new Map();

  const ranges = httpsRangeTransport(env);
  try {
    return await prefetchWheels(planned, {
      dir: folder,
      connections,
      ranges,
      signal,
      mirror: options.mirror,
      sources,
      reserveBytes: options.reserveBytes,
      log: callbacks.log,
      due: callbacks.due,
      transfer: callbacks.transfer,
    });
  } finally {
    ranges.close();
  }
}

/** After a sync that worked: uv has the packages in its own cache then. */
export const clearPrefetchedWheels = (folder: string): Promise<void> =>
  rm(folder, { recursive: true, force: true }).catch(() => {});
