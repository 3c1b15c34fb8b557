/*
 * Works out which folders the application has left and which of their contents an uninstall would
 * remove; nothing is deleted here. The list for display and the plan for the cleanup start from
 * the same scan, which examines each folder, marks what is shared and merges duplicates. The scan
 * changes its candidates in place, so their flags and parts are final only once it returns.
 */
import { dirname } from 'node:path';
import { modelsAreShared } from '#main/files/ownership.ts';
import { samePath, strictlyWithin, within } from '#main/files/paths.ts';
import type { UninstallTarget } from '#shared/wire/maintenance.ts';
import { examine, outermost, sizeOf, type Candidate, type Part, type UninstallRoots } from './uninstall-candidate.ts';

/** What the cleanup removes once the application has ended. */
export interface UninstallPlan {
  targets: Pick<Part, 'path' | 'kind'>[];
  /** Folders that go only if nothing is left in them, the innermost first, and the links that led to them. */
  emptied: string[];
  /**
   * Folders that exist but weren't proved to be the application's own, except those that lie
   * inside something removed anyway.
   */
  refused: string[];
  size_bytes: number;
}

/** Everything that the application has left on the machine, each thing once. */
export async function scanUninstallTargets(roots: UninstallRoots, home: string): Promise<UninstallTarget[]> {
  const found = await scan(roots, home);
  // Whoever adds the sizes up leaves out what is listed inside another folder.
  return found.map(({ target }) => {
    // A folder's size includes listed folders inside it: with 10 bytes of its own and 5 in an
    // inner one, it shows 15 and the inner one 5.
    const inside = found.filter(
      (other) => other.target.shared === target.shared && within(other.target.path, target.path),
    );
    return { ...target, size_bytes: sizeOf(outermost(inside.flatMap(({ parts }) => parts))) };
  });
}

async function scan(roots: UninstallRoots, home: string): Promise<Candidate[]> {
  const { data, models, environment, runtimeEnvironment, logs, userEnvironment } = roots;
  const shared = await modelsAreShared(models, data, home);
  const listed: [UninstallTarget['key'], string][] = [
    ['data', data],
    ['env', environment],
    ...runtimeEnvironment.map((path): ['env', string] => ['env', path]),
    ['userenv', userEnvironment],
    ['models', models],
  ];
  // Inserted before the last two entries, because the models must stay last for the lookup below.
  if (logs && !within(logs, environment)) listed.splice(-2, 0, ['logs', logs]);
  const found = await Promise.all(listed.map(examine(roots, home)));

  const cache = found.at(-1)!.target;
  const others = found.slice(0, -1);
  const own = others.filter(({ target, whole }) => target.key === 'env' && target.exists && whole);
  // Shared models inside a runtime folder that goes as a whole would go with it, so they don't
  // count as shared.
  cache.shared = shared && !own.some(({ target }) => strictlyWithin(cache.path, target.path));
  if (cache.exists && cache.shared) {
    for (const { target, parts } of others) {
      // An overlap in either direction is enough: removing such a part would take shared models
      // along.
      target.shared = parts.some(({ path }) => within(cache.path, path) || within(path, cache.path));
    }
    return unique(found.filter(({ target }) => target === cache || !samePath(target.path, cache.path)));
  }
  const covered =
    others.some(({ target: { key, path } }) => ['data', 'env'].includes(key) && within(cache.path, path)) ||
    (!cache.exists && (within(models, data) || within(models, environment)));
  return unique(covered ? others : found);
}

/** A folder that two purposes share is listed for the first of them. */
function unique(candidates: readonly Candidate[]): Candidate[] {
  const kept: Candidate[] = [];
  for (const candidate of candidates) {
    const { path, shared } = candidate.target;
    const twin = kept.find(({ target }) => samePath(target.path, path));
    // The first entry takes over the parts, so nothing of the second purpose is lost; parts listed
    // twice are dropped later by `outermost`.
    if (twin) twin.parts.push(...candidate.parts);
    const covered = kept.some(
      ({ target, whole }) => whole && !shared && !target.shared && strictlyWithin(path, target.path),
    );
    if (!twin && !covered) kept.push(candidate);
  }
  return kept;
}

export async function createUninstallPlan(
  roots: UninstallRoots,
  includeModels: boolean,
  home: string,
): Promise<UninstallPlan> {
  const eligible = (await scan(roots, home)).filter(({ target }) => target.exists && (includeModels || !target.shared));
  const accepted = eligible.filter(({ owned }) => owned);
  const parts = outermost(accepted.flatMap((candidate) => candidate.parts));
  const chosen = accepted.filter(({ whole }) => !whole);
  // Sorted by length, longest first, a folder comes before its parent: `/d/a/b`, `/d/a`, `/d`. The
  // cleanup removes only empty folders, so the parent's turn must come last.
  const folders = [
    ...chosen.flatMap(({ target, parts }) => [target.path, ...parts.map(({ path }) => dirname(path))]),
    // The folder that was made for a runtime elsewhere.
    ...roots.runtimeEnvironment.map((path) => dirname(path)),
  ].sort((one, other) => other.length - one.length);
  // These follow the folders, since a link is removed only once what it leads to is gone.
  const links = accepted.filter(({ target, given }) => !samePath(given, target.path)).map(({ given }) => given);
  return {
    targets: parts.map(({ path, kind }) => ({ path, kind })),
    emptied: [...new Set([...folders, ...links])],
    refused: eligible
      .filter(({ owned, target }) => !owned && !parts.some(({ path }) => strictlyWithin(target.path, path)))
      .map(({ target }) => target.path),
    size_bytes: sizeOf(parts),
  };
}
