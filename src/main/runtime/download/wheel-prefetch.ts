import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { RuntimeSources } from '#main/life/runtime-sources.ts';
import type { RuntimeHost } from '#main/runtime/host.ts';
import type { Runner } from '#main/runtime/runner.ts';
import type { DownloadCallbacks } from './callbacks.ts';
import type { LocalWheels } from './locked-sync.ts';
import { httpsRangeTransport } from './prefetch/byte-ranges.ts';
import type { LockedWheel } from './prefetch/locked-wheels.ts';
import { plannedWheels } from './prefetch/plan.ts';
import { prefetchWheels, type WheelPrefetch } from './prefetch/prefetch-wheels.ts';
import { pythonMinor } from './prefetch/wheel-tags.ts';

const DEFAULT_CONNECTIONS = 8;
const MAX_PREFETCH_CONNECTIONS = 16;
const DRY_RUN_TIMEOUT_MS = 300_000;

export interface PrefetchWay {
  host: RuntimeHost;
  sources: RuntimeSources;
  uv: string;
  project: string;
  /** Keeps what was fetched until uv has installed it. */
  folder: string;
  /** The interpreter that the packages are for, such as "3.11". */
  pythonRequest: string;
  env: Readonly<Record<string, string>>;
  run: Runner;
  signal: AbortSignal;
  /** Disk space that must stay free. */
  reserveBytes: number;
  callbacks: DownloadCallbacks;
}

export interface Prefetch extends PrefetchWay {
  /** Those of the coming sync. */
  syncArgs: readonly string[];
  mirror: string | null;
}

/** The connections for each package, from `KESTRANE_SETUP_CONNECTIONS`; fewer than 2 leave everything to uv. */
export function prefetchConnections(value: string | undefined): number {
  const asked = Number.parseInt(value ?? '', 10);
  return asked >= 0 ? Math.min(asked, MAX_PREFETCH_CONNECTIONS) : DEFAULT_CONNECTIONS;
}

/** Fetches the large packages of the coming sync over many connections. What fails is left to uv. */
export async function prefetchLockedWheels(options: Prefetch): Promise<LocalWheels> {
  const { host, project, syncArgs, pythonRequest, mirror } = options;
  const dryRun = await askUv(options, syncArgs);
  if (dryRun === undefined) return new Map();
  const lock = await readFile(join(project, 'uv.lock'), 'utf8').catch(() => '');
  const planned = plannedWheels(lock, dryRun, { ...host, pythonMinor: pythonMinor(pythonRequest) });
  return await fetchPlanned(planned, options, { mirror });
}

/** What uv says it would do; undefined when it doesn't say, or nothing is to be fetched ahead of it. */
export async function askUv(
  { host, uv, project, env, run, signal }: PrefetchWay,
  args: readonly string[],
): Promise<string | undefined> {
  if (prefetchConnections(host.env['KESTRANE_SETUP_CONNECTIONS']) < 2) return undefined;
  try {
    return await run(uv, ['-v', ...args, '--dry-run'], project, env, { quiet: true, timeoutMs: DRY_RUN_TIMEOUT_MS });
  } catch {
    signal.throwIfAborted();
    return undefined;
  }
}

export async function fetchPlanned(
  planned: readonly LockedWheel[],
  { host, sources, folder, env, signal, reserveBytes, callbacks }: PrefetchWay,
  more: Pick<WheelPrefetch, 'mirror' | 'minBytes'>,
): Promise<LocalWheels> {
  if (planned.length === 0) return new Map();
  const ranges = httpsRangeTransport(env);
  try {
    return await prefetchWheels(planned, {
      dir: folder,
      connections: prefetchConnections(host.env['KESTRANE_SETUP_CONNECTIONS']),
      ranges,
      signal,
      sources,
      reserveBytes,
      log: callbacks.log,
      due: callbacks.due,
      transfer: callbacks.transfer,
      ...more,
    });
  } finally {
    ranges.close();
  }
}

/** After a sync that worked: uv has the packages in its own cache then. */
export const clearPrefetchedWheels = (folder: string): Promise<void> =>
  rm(folder, { recursive: true, force: true }).catch(() => {});
