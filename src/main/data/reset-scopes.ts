import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import type { DiskResetScope } from '#shared/wire/maintenance.ts';
import type { ResetRoots } from './backend-storage.ts';
import { ownershipOf } from './ownership.ts';
import { canonical, exists, within } from './paths.ts';

/**
 * What the backend keeps in its data folder, by the part of it that a person can have reset. What a capability stores there
 * joins by its name here; with a star at its end, a name stands for all that begin so.
 */
const storedInData = {
  settings: ['prefs.json', 'secrets.json'],
  content: ['voices', 'outputs', 'dub_jobs', 'batch', 'preview', 'previews', 'kestrane.db*'],
  engines: ['engines', 'reviewed'],
  tools: ['media_tools'],
  models: [],
  caches: ['gallery_cache', 'gallery_sources.json', 'scratch'],
  logs: ['crash_log.txt', 'error_journal.jsonl', 'kestrane.log*'],
} as const satisfies Record<DiskResetScope, readonly string[]>;

/** Whoever removes all data takes these too. */
const HOUSEKEEPING = ['running.json', '.path-authorizations'];

/** In a models folder of the user's choice, beside whatever else is there. */
const KNOWN_MODELS = ['hub', 'models--*', '.locks', 'ondrelle', '.provided'];

/** In this order, whatever order is asked for. */
export const DISK_RESET_SCOPES = Object.keys(storedInData) as DiskResetScope[];

const TEMPORARY = 'kestrane';

export interface ScopeRoots extends ResetRoots {
  temp: string;
}

/** All that is there of a scope. */
export async function scopeTargets(scope: DiskResetScope, roots: ScopeRoots, home: string): Promise<string[]> {
  const targets = await named(storedInData[scope], roots.data);
  if (scope === 'models' && (await exists(roots.models))) {
    const ownership = await ownershipOf(roots.models, home, true);
    targets.push(...(ownership === 'contents' ? await knownModels(roots.models) : [roots.models]));
  }
  if (scope === 'caches') targets.push(...(await named([`${TEMPORARY}*`], roots.temp)));
  if (scope === 'logs' && roots.logs && (await isFolderOfLogs(roots.logs, roots.data))) targets.push(roots.logs);
  return targets;
}

/** Everything in the data folder that is known to be the backend's. */
export const knownData = (data: string): Promise<string[]> =>
  named([...Object.values(storedInData).flat(), ...HOUSEKEEPING], data);

export const knownModels = (models: string): Promise<string[]> => named(KNOWN_MODELS, models);

async function named(names: readonly string[], folder: string): Promise<string[]> {
  const there = await readdir(folder).catch(() => []);
  return names
    .flatMap((name) =>
      name.endsWith('*')
        ? there.filter((entry) => entry.startsWith(name.slice(0, -1)))
        : there.filter((entry) => entry === name),
    )
    .map((name) => join(folder, name));
}

/** The crash log may lie in the data folder itself: then only the named files are logs. */
async function isFolderOfLogs(logs: string, data: string): Promise<boolean> {
  const real = await canonical(logs);
  return real !== null && !within((await canonical(data)) ?? data, real);
}
