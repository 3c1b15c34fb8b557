import { readdir } from 'node:fs/promises';
import { isAbsolute, parse } from 'node:path';
import { isLibrary } from './library.ts';
import { canonical, components, samePath, strictlyWithin } from './paths.ts';

const APP_NAMES = ['kestrane', '.kestrane', 'ondrelle', 'com.halvorn.kestrane-studio'];
const MANAGED_CHILDREN = [
  'data',
  'logs',
  'runtime',
  'shell',
  'project',
  '.uv-cache',
  '.python',
  '.tmp',
  'tmp',
  '.wheel-prefetch',
  // Of the built-in speech service.
  'speech',
];
/** Where systems keep what applications store. */
const APP_PARENTS = [
  'application support',
  'caches',
  'logs',
  'roaming',
  'local',
  'programs',
  '.config',
  '.cache',
  'share',
  'state',
];
/** A models folder has one of these, or models that begin so. */
const MODEL_SIGNATURE = ['hub', '.provided'];
const MODEL = 'models--';

/**
 * How a folder is proved to be the application's own. By its place, where only programs put things: all of it is. Else
 * the user has chosen it and may keep other things there: only what is known by its name is the application's.
 */
export type Ownership = 'place' | 'contents';

export async function ownershipOf(path: string, home: string, allowModelCache = false): Promise<Ownership | undefined> {
  const real = isAbsolute(path) ? await canonical(path) : null;
  const realHome = (await canonical(home)) ?? home;
  if (!real || real === parse(real).root || samePath(real, realHome)) return undefined;
  const names = components(real).map((name) => name.toLocaleLowerCase('en-US'));
  if (names.length < 2) return undefined;
  if (isManagedPlace(names, real, realHome)) return isOutOfSight(real, realHome) ? 'place' : 'contents';
  if (allowModelCache && isModelCache(names)) return 'contents';
  const inside = await readdir(real).catch(() => []);
  return isLibrary(real, inside) || (allowModelCache && looksLikeModels(inside)) ? 'contents' : undefined;
}

/** Judged by the names in a folder. */
export const looksLikeModels = (names: readonly string[]): boolean =>
  names.some((name) => name.startsWith(MODEL) || MODEL_SIGNATURE.includes(name));

/** Whether anything in a folder may be removed at all. */
export const isValidOndrelleRoot = async (path: string, home: string, allowModelCache = false): Promise<boolean> =>
  (await ownershipOf(path, home, allowModelCache)) !== undefined;

function isManagedPlace(names: readonly string[], real: string, home: string): boolean {
  const [third, second, last] = [names.at(-3), names.at(-2), names.at(-1)!];
  const isApp = (name: string | undefined) => name !== undefined && APP_NAMES.includes(name);
  if (isApp(last)) {
    if (samePath(parse(real).dir, home)) return true;
    const underLocal = !['share', 'state'].includes(second!) || third === '.local';
    return APP_PARENTS.includes(second!) && underLocal;
  }
  if (!MANAGED_CHILDREN.includes(last)) return false;
  return isApp(second) || (second === 'runtime' && isApp(third));
}

function isOutOfSight(real: string, home: string): boolean {
  const [top = ''] = strictlyWithin(real, home) ? components(real).slice(components(home).length) : [];
  return top.startsWith('.') || ['library', 'appdata'].includes(top.toLocaleLowerCase('en-US'));
}

/** Where several programs keep their models together. */
function isModelCache(names: readonly string[]): boolean {
  const end = names.slice(-2).join('/');
  return end === '.cache/huggingface' || end === 'huggingface/hub';
}

/** Other programs may use the models too, unless their folder lies in the application's own data. */
export async function modelsAreShared(models: string, data: string, home: string): Promise<boolean> {
  const [realModels, realData] = await Promise.all([canonical(models), canonical(data)]);
  if (!realModels || !realData || !(await isValidOndrelleRoot(data, home))) return true;
  return !strictlyWithin(realModels, realData);
}
