import { mkdir, rm } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import * as v from 'valibot';
import { directorySize } from '#main/files/directory-size.ts';
import { isValidOndrelleRoot, modelsAreShared } from '#main/files/ownership.ts';
import { canonical, exists, samePath, within } from '#main/files/paths.ts';
import { readJson } from '#node/files/read-json.ts';
import { FILE_RENAME } from '#node/files/rename-with-retry.ts';
import { replaceFile } from '#node/files/replace-file.ts';
import {
  DISK_RESET_SCOPES,
  type DiskResetScope,
  type ResetReport,
  type ResetScopeEntry,
} from '#shared/wire/maintenance.ts';
import { scopeTargets, type ScopeRoots } from './reset-scopes.ts';

/** The page clears these itself. They are listed so that it has one table of all. */
const PAGE_SCOPES = (['ui_prefs', 'history'] as const).map((key): ResetScopeEntry => ({
  key,
  paths: [],
  size_bytes: 0,
  exists: true,
  shared: false,
  needs_restart: false,
}));

/** What each part takes, and whether there is anything of it. */
export async function scanResetScopes(roots: ScopeRoots, home: string): Promise<ResetScopeEntry[]> {
  const models = await canonical(roots.models);
  const disk = DISK_RESET_SCOPES.map(async (key): Promise<ResetScopeEntry> => {
    const paths = await scopeTargets(key, roots, home);
    const sizes = await Promise.all(paths.map((path) => directorySize(path, key === 'models' ? null : models)));
    return {
      key,
      paths,
      size_bytes: sizes.reduce((total, size) => total + size, 0),
      exists: paths.length > 0,
      shared: key === 'models' && (await modelsAreShared(roots.models, roots.data, home)),
      needs_restart: true,
    };
  });
  return [...PAGE_SCOPES, ...(await Promise.all(disk))];
}

/** Removes the chosen parts, as far as they are proved to be the application's own. The backend must not run. */
export async function purgeResetScopes(
  roots: ScopeRoots,
  requested: readonly DiskResetScope[],
  home: string,
): Promise<Omit<ResetReport, 'restarted'>> {
  const report = { removed: [] as string[], failed: [] as string[], refused: [] as string[], freed_bytes: 0 };
  const real = {
    data: await canonical(roots.data),
    models: await canonical(roots.models),
    logs: roots.logs && (await canonical(roots.logs)),
    temp: await canonical(roots.temp),
  };
  // Asked before anything goes: some folders are only known as the application's own by what is in them.
  const owned = {
    data: await isValidOndrelleRoot(roots.data, home),
    logs: roots.logs !== null && (await isValidOndrelleRoot(roots.logs, home)),
    models: await isValidOndrelleRoot(roots.models, home, true),
  };

  function mayRemove(scope: DiskResetScope, target: string): boolean {
    const holds = (role: string | null) => role !== null && within(role, target);
    if (scope === 'models' ? holds(real.data) || holds(real.logs) : holds(real.data)) return false;
    // One folder can serve two purposes: it goes only when both are asked for.
    if (scope !== 'models' && holds(real.models) && !requested.includes('models')) return false;
    if (scope === 'caches' && real.temp && samePath(dirname(target), real.temp)) {
      return basename(target).toLocaleLowerCase('en-US').startsWith('kestrane');
    }
    const lies = (role: 'data' | 'logs' | 'models') => real[role] !== null && within(target, real[role]) && owned[role];
    return lies('data') || (scope === 'models' && lies('models')) || (scope === 'logs' && lies('logs'));
  }

  for (const scope of DISK_RESET_SCOPES.filter((key) => requested.includes(key))) {
    for (const target of await scopeTargets(scope, roots, home)) {
      const path = await canonical(target);
      if (!path || !mayRemove(scope, path)) {
        report.refused.push(target);
        continue;
      }
      const size = await directorySize(path);
      try {
        if (!(await keepModelsFolder(path))) {
          // Behind a link that leads nowhere the backend could make no new folder.
          for (const gone of new Set([path, target])) {
            await rm(gone, { recursive: true, force: true, maxRetries: 2, retryDelay: 100 });
          }
        }
        report.removed.push(path);
        report.freed_bytes += size;
      } catch (error) {
        console.error(`[data] Could not remove ${target}`, error);
        report.failed.push(target);
      }
    }
  }
  // The backend takes a missing folder for one whose drive is away.
  if (requested.includes('models') && real.models && !(await exists(real.models))) {
    await mkdir(real.models, { recursive: true }).catch((error: unknown) => console.error('[data]', error));
  }
  return report;
}

const preferences = v.object({ models_dir: v.pipe(v.string(), v.nonEmpty()) });

/** Where a backend that can't be asked keeps its models; a path in its data folder is stored from there. */
export const modelsFolderOf = (data: string): string =>
  resolve(data, readJson(join(data, 'prefs.json'), preferences)?.models_dir ?? 'models');

/** Of the backend's preferences, where the models lie stays: what was downloaded would be out of sight. */
async function keepModelsFolder(path: string): Promise<boolean> {
  const kept = basename(path) === 'prefs.json' ? readJson(path, preferences) : undefined;
  if (kept) await replaceFile(path, JSON.stringify(kept), { mode: 0o600, ...FILE_RENAME });
  return kept !== undefined;
}
