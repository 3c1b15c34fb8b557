/*
 * Downloads wheels of pinned packages ahead of uv and returns a folder for each one that arrived.
 * A dry run of uv tells what it still lacks, the index pages tell which wheels exist, and
 * `certainWheels` chooses among them for this host and Python version before `fetchPlanned`
 * downloads them. Packages that drop out on the way are missing from the result.
 */
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { RequestAgents } from '#main/network/request-agents.ts';
import { secureGet } from '#main/network/secure-get.ts';
import { readText } from '#node/http/read-body.ts';
import { orAfter } from '#node/time-limit.ts';
import { indexedWheels } from './prefetch/indexed-wheels.ts';
import type { LockedWheel } from './prefetch/locked-wheels.ts';
import { certainWheels, parseDryRun, samePackage, type PinnedPackage } from './prefetch/plan.ts';
import { pythonMinor } from './prefetch/wheel-tags.ts';
import { errorSummary } from './transient-download.ts';
import { askUv, fetchPlanned, type PrefetchWay } from './wheel-prefetch.ts';

const MAX_PAGE_BYTES = 16 * 1024 * 1024;
const PAGE_TIMEOUT_MS = 60_000;

export interface IndexPrefetch extends PrefetchWay {
  /** Those of the coming installation. */
  installArgs: readonly string[];
  /** The packages that come from this index, in these versions alone. */
  index: string;
  packages: readonly PinnedPackage[];
  /** Those that uv fetches even if it has them. */
  anew: readonly string[];
}

export interface LocalPackage extends PinnedPackage {
  /** Holds the package's file, and no other. */
  folder: string;
}

/** Fetches packages that no lock names, by what the pages of their index tell of them. What fails is left to uv. */
export async function prefetchIndexedWheels(options: IndexPrefetch): Promise<LocalPackage[]> {
  const { host, installArgs, index, packages, anew, pythonRequest } = options;
  const dryRun = await askUv(options, installArgs);
  const minor = pythonMinor(pythonRequest);
  if (dryRun === undefined || minor === null) return [];
  const { uncached } = parseDryRun(dryRun);
  // A name in `anew` is due even when uv has it cached; the others only if the dry run lists the
  // same package as uncached.
  const due = packages.filter(
    (wanted) => anew.includes(wanted.name) || uncached.some((one) => samePackage(one, wanted)),
  );
  // The pages are read side by side. An unreadable one gives an empty list, so it doesn't cost the
  // other packages their wheels.
  const known = await Promise.all(due.map(({ name }) => listedWheels(`${index}/${name}/`, options)));
  const planned = certainWheels(known.flat(), due, { ...host, pythonMinor: minor });
  const local = await fetchPlanned(planned, options, { mirror: null, minBytes: 1 });
  return planned.flatMap(({ name, version, url }) => {
    const file = local.get(url);
    return file === undefined ? [] : [{ name, version, folder: dirname(fileURLToPath(file)) }];
  });
}

async function listedWheels(page: string, { env, signal, callbacks }: PrefetchWay): Promise<LockedWheel[]> {
  const agents = new RequestAgents(env);
  try {
    const answer = await secureGet(page, {
      agents,
      signal: orAfter(PAGE_TIMEOUT_MS, signal),
      refusals: { insecure: 'Package indexes require HTTPS', redirects: 'Too many redirects' },
    });
    if (answer.statusCode !== 200) {
      // The body is of no use, and the agents end with this call, so there is no connection to
      // spare.
      answer.destroy();
      throw new Error(`HTTP ${answer.statusCode}`);
    }
    return indexedWheels(await readText(answer, MAX_PAGE_BYTES, () => new Error('The page is too long')), page);
  } catch (error) {
    // Tests the caller's signal alone: its abort has to go on upwards, while a page that ran out
    // of its own time is logged and left to uv.
    signal.throwIfAborted();
    callbacks.log(`Could not read ${page} (${errorSummary(error)}); uv will download from there by itself.`);
    return [];
  } finally {
    agents.destroy();
  }
}
