import { lstat, readdir, realpath } from 'node:fs/promises';
import { basename, dirname, isAbsolute, join, parse } from 'node:path';
import { freeBytes } from '#main/files/facts.ts';
import { breaksLines, canonical, components, samePath, within } from '#main/files/paths.ts';
import { refusal, refusedPath } from '#shared/utils/known-failure.ts';
import type { RelocationPlan } from '#shared/wire/maintenance.ts';
import { manifest, totalSize } from './manifest.ts';

/** What stays free beyond the data. */
const MOVE_RESERVE_BYTES = 64 * 2 ** 20;

/** Whether the data can move there, before anything is touched; throws the reason why not. */
export async function inspectDataRelocation(
  source: string,
  target: string,
  home: string,
): Promise<Omit<RelocationPlan, 'authorization'>> {
  if (!isAbsolute(source) || !(await isSafe(target, home))) throw refusedPath('unsafe_path', target);
  const from = await realpath(source);
  // Of a folder that does not exist yet, its parent is what may be a link.
  const to = (await canonical(target)) ?? join(await realpath(dirname(target)), basename(target));
  if (within(from, to) || within(to, from)) throw refusal('nested_path');
  if (!(await lstat(from)).isDirectory()) throw refusal('invalid_source');
  const exists = await isEmptyFolder(to);
  const entries = await manifest(from);
  const size = totalSize(entries);
  if ((await freeBytes(exists ? to : dirname(to))) < size + MOVE_RESERVE_BYTES) throw refusal('insufficient_space');
  return {
    source: from,
    target: to,
    size_bytes: size,
    file_count: entries.filter(({ kind }) => kind !== 'directory').length,
  };
}

/** Never a whole drive or somebody's whole home folder. */
export async function isSafe(path: string, home: string): Promise<boolean> {
  if (!isAbsolute(path) || breaksLines(path)) return false;
  const real = (await canonical(path)) ?? path;
  return real !== parse(real).root && components(real).length > 0 && !samePath(real, (await canonical(home)) ?? home);
}

/** False: there is nothing. Anything but an empty folder is refused. */
async function isEmptyFolder(path: string): Promise<boolean> {
  try {
    if ((await lstat(path)).isDirectory() && (await readdir(path)).length === 0) return true;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return false;
    throw error;
  }
  throw refusal('target_not_empty');
}
