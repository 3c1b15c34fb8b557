import { dirname, isAbsolute } from 'node:path';
import type { UninstallTarget } from '#shared/wire/maintenance.ts';
import type { ResetRoots } from './backend-storage.ts';
import { directorySize } from './directory-size.ts';
import { modelsAreShared, ownershipOf } from './ownership.ts';
import { canonical, exists, normalized, samePath, strictlyWithin, within } from './paths.ts';
import { knownData, knownModels } from './reset-scopes.ts';

export interface UninstallRoots extends Omit<ResetRoots, 'logs'> {
  /** The application's own folder for its user. */
  environment: string;
  /** What of the backend's runtime was put elsewhere. */
  runtimeEnvironment: readonly string[];
  logs: string | null;
  userEnvironment: string;
}

interface Candidate {
  target: UninstallTarget;
  /** Of a folder that also holds things of others: what goes. */
  contents?: string[];
}

/** What the cleanup removes once the application has ended. */
export interface UninstallPlan {
  targets: { path: string; kind: 'app' | 'models' }[];
  /** Folders that go only if nothing is left in them. */
  emptied: string[];
  refused: string[];
  size_bytes: number;
}

/** Everything that the application has left on the machine, each thing once. */
export const scanUninstallTargets = async (roots: UninstallRoots, home: string): Promise<UninstallTarget[]> =>
  (await scan(roots, home)).map(({ target }) => target);

async function scan(roots: UninstallRoots, home: string): Promise<Candidate[]> {
  const { data, models, environment, runtimeEnvironment, logs, userEnvironment } = roots;
  const shared = await modelsAreShared(models, data, home);
  const listed: [UninstallTarget['key'], string | null][] = [
    ['data', data],
    ['env', environment],
    ...runtimeEnvironment.map((path): ['env', string] => ['env', path]),
    ['logs', logs],
    ['userenv', userEnvironment],
    ['models', models],
  ];
  const found = await Promise.all(
    listed.filter((entry): entry is [UninstallTarget['key'], string] => entry[1] !== null).map(examine(roots, home)),
  );

  const cache = found.find(({ target }) => target.key === 'models')!.target;
  const others = found.filter(({ target }) => target !== cache);
  const own = others.filter(({ target }) => target.key === 'env' && target.exists);
  cache.shared = shared && !own.some(({ target }) => strictlyWithin(cache.path, target.path));
  if (cache.exists && cache.shared) {
    for (const { target } of others) {
      if (within(cache.path, target.path) || within(target.path, cache.path)) target.shared = target.exists;
    }
    return unique(found.filter(({ target }) => target === cache || !samePath(target.path, cache.path)));
  }
  const covered =
    others.some(({ target: { key, path } }) => ['data', 'env'].includes(key) && within(cache.path, path)) ||
    (!cache.exists && (within(models, data) || within(models, environment)));
  return unique(covered ? others : found);
}

const examine =
  (roots: UninstallRoots, home: string) =>
  async ([key, given]: [UninstallTarget['key'], string]): Promise<Candidate> => {
    const path = (await canonical(given)) ?? given;
    const present = isAbsolute(given) && (await exists(given));
    const known = { data: knownData, models: knownModels }[key as string];
    const contents = present ? await known?.({ ...roots, [key]: path }, home) : undefined;
    const sizes = await Promise.all((contents ?? [path]).map((entry) => directorySize(entry)));
    const size_bytes = sizes.reduce((total, size) => total + size, 0);
    return { target: { key, path, shared: false, exists: present, size_bytes }, ...(contents && { contents }) };
  };

/** A folder that two purposes share is listed for the first of them. */
function unique(candidates: readonly Candidate[]): Candidate[] {
  const kept: Candidate[] = [];
  for (const candidate of candidates) {
    const { path, shared } = candidate.target;
    const repeats = kept.some(
      ({ target }) =>
        normalized(target.path) === normalized(path) ||
        (!shared && !target.shared && strictlyWithin(path, target.path)),
    );
    if (!repeats) kept.push(candidate);
  }
  return kept;
}

export async function createUninstallPlan(
  roots: UninstallRoots,
  includeModels: boolean,
  home: string,
): Promise<UninstallPlan> {
  const eligible = (await scan(roots, home)).filter(({ target }) => target.exists && (includeModels || !target.shared));
  const owned = await Promise.all(
    eligible.map(({ target }) => ownershipOf(target.path, home, target.key === 'models').then(Boolean)),
  );
  const accepted = eligible.filter((_, index) => owned[index]);
  // What lies in a folder that goes whole goes with it, whatever it is.
  const covers = accepted.filter(({ contents }) => !contents);
  const covered = ({ target }: Candidate) => covers.some((other) => strictlyWithin(target.path, other.target.path));
  const top = accepted.filter((candidate) => !covered(candidate));
  return {
    targets: top.flatMap(({ target, contents }) => {
      const kind = target.key === 'models' ? ('models' as const) : ('app' as const);
      return (contents ?? [target.path]).map((path) => ({ path, kind }));
    }),
    emptied: [
      ...top.filter(({ contents }) => contents).map(({ target }) => target.path),
      // The folder that was made for a runtime elsewhere.
      ...new Set(roots.runtimeEnvironment.map((path) => dirname(path))),
    ],
    refused: eligible
      .filter((candidate, index) => !owned[index] && !covered(candidate))
      .map(({ target }) => target.path),
    size_bytes: top.reduce((total, { target }) => total + target.size_bytes, 0),
  };
}
