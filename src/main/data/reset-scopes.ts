import type { ResetRoots } from '#main/backend/backend-storage.ts';
import { ownershipOf } from '#main/files/ownership.ts';
import { canonical, exists, named, strictlyWithin, within } from '#main/files/paths.ts';
import type { DiskResetScope } from '#shared/wire/maintenance.ts';
import { knownModels } from './known-models.ts';

/** With what was put aside of it when it was damaged, and the room on the disk that is held beside a list. */
const file = (name: string) => [name, `${name}.unreadable-*`, `${name}.reserve`];

/**
 * What the backend keeps in its data folder, by the part of it that a person can have reset. What a capability stores there
 * joins by its name here; with a star at its end, a name stands for all that begin so.
 */
const storedInData = {
  settings: [...file('prefs.json'), ...file('cloud-sync.json')],
  content: [
    'voices',
    'outputs',
    'dub_jobs',
    'dub_projects',
    'batch',
    'calls',
    'preview',
    'previews',
    'imports',
    'narration',
    'pronunciation',
    'half-heard',
    'half-import-*',
    'kestrane.db*',
    'kestrane.backup*',
  ],
  engines: ['engines', 'reviewed'],
  tools: ['media_tools'],
  models: ['models'],
  caches: ['gallery_cache', 'gallery_sources.json', 'scratch'],
  logs: ['crash_log.txt', 'error_journal.jsonl', 'kestrane.log*', 'diagnostics'],
} as const satisfies Record<DiskResetScope, readonly string[]>;

/** Only whoever removes all data takes these too: saved keys are no settings, and mirrors need the lists of models' files. */
const OTHERS = [
  'running.json',
  'in-use.json',
  '.path-authorizations',
  ...file('secrets.json'),
  ...file('model-files.json'),
  ...file('understood.json'),
];

const TEMPORARY = 'kestrane';

export interface ScopeRoots extends ResetRoots {
  temp: string;
}

/** All that is there of a scope. */
export async function scopeTargets(scope: DiskResetScope, roots: ScopeRoots, home: string): Promise<string[]> {
  const targets = await named(storedInData[scope], roots.data);
  if (scope === 'models') return await modelTargets(targets, roots, home);
  if (scope === 'caches') targets.push(...(await named([`${TEMPORARY}*`], roots.temp)));
  if (scope === 'logs' && roots.logs && (await isFolderOfLogs(roots.logs, roots.data))) targets.push(roots.logs);
  return targets;
}

/** Those in use, and those that stayed in the usual folder when another one was chosen. */
async function modelTargets(usual: readonly string[], roots: ScopeRoots, home: string): Promise<string[]> {
  const [used, data] = await Promise.all([canonical(roots.models), canonical(roots.data)]);
  const places = await Promise.all(usual.map(async (path) => ({ path, real: await canonical(path) })));
  // Where a link leads out of the data, others may keep their things.
  const own = places.filter(({ real }) => real && data && strictlyWithin(real, data) && !(used && within(real, used)));
  const targets = own.map(({ path }) => path);
  if (!used || own.some(({ real }) => within(used, real!))) return targets;
  return [...((await knownModels(roots, home)) ?? [roots.models]), ...targets];
}

/** All data in a folder of the user's choice that may hold other things too; undefined: all of it is the application's. */
export async function knownData(
  { data, models }: Pick<ResetRoots, 'data' | 'models'>,
  home: string,
): Promise<string[] | undefined> {
  if ((await ownershipOf(data, home)) !== 'contents') return undefined;
  const known = await named([...Object.values(storedInData).flat(), ...OTHERS], data);
  const apart = strictlyWithin(models, data) && !known.some((path) => within(models, path)) && (await exists(models));
  return apart ? [...known, ...((await knownModels({ data, models }, home)) ?? [models])] : known;
}

/** The crash log may lie in the data folder itself: then only the named files are logs. */
async function isFolderOfLogs(logs: string, data: string): Promise<boolean> {
  const real = await canonical(logs);
  return real !== null && !within((await canonical(data)) ?? data, real);
}
