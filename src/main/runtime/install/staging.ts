/*
 * Brings the listed sources of the application into a runtime project, and moves the caches of an
 * older layout to where they now belong. Each entry is first copied whole under a temporary name,
 * then trades places with the old one through two renames, so a copy that breaks off leaves the
 * old entry as it was. Where a lock on Windows outlasts the retries of the swap, the copy is
 * written over the target in place. Entries go one after another, and the first failure leaves the
 * later ones not updated.
 */
import { randomUUID } from 'node:crypto';
import { cp, mkdir, rename, rm, stat } from 'node:fs/promises';
import { basename, dirname, join, relative, sep } from 'node:path';
import { runtimeInterpreters, runtimeUvCache } from '#main/backend/runtime-layout.ts';
import { isReachable } from '#main/files/facts.ts';
import {
  DIRECTORY_RENAME,
  renameWithRetry,
  retryTransient,
  TRANSIENT_RENAME_CODES,
} from '#node/files/rename-with-retry.ts';
import { mirrorInPlace } from './mirror-in-place.ts';

/** What a runtime project holds of the application. Everything else in it is the runtime's own, or the user's. */
const SOURCES = [
  'backend',
  'config',
  'dedirarur',
  'pyproject.toml',
  'uv.lock',
  'scripts/windows-rocm-recipe.json',
  'scripts/smoke_windows_rocm.py',
  'README.md',
  'LICENSE',
];

const runtimeFilesLockedError = (target: string, cause: Error): Error =>
  Object.assign(
    new Error(
      `Windows would not let Ondrelle update ${target} because another program has a file in it open (OneDrive or ` +
        'another sync app, antivirus, or a Ondrelle backend that is still running). Close that program or pause ' +
        `syncing, then press Retry. (${cause.message})`,
      { cause },
    ),
    { code: 'RUNTIME_FILES_LOCKED' },
  );

const isLock = (error: unknown) => TRANSIENT_RENAME_CODES.includes((error as NodeJS.ErrnoException).code ?? '');
const remove = (path: string) => rm(path, { recursive: true, force: true });

/** Brings the backend's sources in the project up to date with those of the application. */
export async function stageRuntimeSources(
  bundle: string,
  project: string,
  platform: NodeJS.Platform = process.platform,
): Promise<void> {
  await mkdir(project, { recursive: true });
  for (const entry of SOURCES) await stageEntry(join(bundle, entry), project, entry, platform);
}

async function stageEntry(source: string, project: string, entry: string, platform: NodeJS.Platform): Promise<void> {
  const patiently = <Result>(step: () => Promise<Result>) => retryTransient(step, { ...DIRECTORY_RENAME, platform });
  /** False when a lock outlasted every attempt. */
  const unlessLocked = (step: () => Promise<unknown>) =>
    patiently(step).then(
      () => true,
      (error: unknown) => {
        if (platform !== 'win32' || !isLock(error)) throw error;
        return false;
      },
    );

  const target = join(project, entry);
  const token = entry.replaceAll('/', '-');
  // Both temporary names lie directly in the project, so the slash has to go:
  // `scripts/smoke_windows_rocm.py` becomes `.previous-scripts-smoke_windows_rocm.py`.
  const previous = join(project, `.previous-${token}`);
  let pending = join(project, `.incoming-${token}`);
  try {
    await mkdir(dirname(target), { recursive: true });
    // A leftover copy that stays locked is bypassed under a fresh name, since copying over it
    // could mix old files with new ones.
    if (!(await unlessLocked(() => remove(pending)))) pending += `-${randomUUID().slice(0, 8)}`;
    await patiently(() => cp(source, pending, { recursive: true, force: true, filter: withoutCaches(source) }));
    // The old `previous` must be gone first, because a directory can't be renamed onto one that
    // holds files. If either step stays locked, `pending` is still there for the update in place.
    const swapped =
      (await unlessLocked(() => remove(previous))) && (await unlessLocked(() => swap(target, pending, previous)));
    if (!swapped) await patiently(() => updateInPlace(pending, target));
  } catch (error) {
    if (platform === 'win32' && isLock(error)) throw runtimeFilesLockedError(target, error as Error);
    throw error;
  } finally {
    await Promise.all([pending, previous].map((path) => remove(path).catch(() => {})));
  }
}

/**
 * Judged relative to the source, so a `__pycache__` higher up in the bundle's own path doesn't
 * exclude the whole copy.
 */
const withoutCaches = (source: string) => (path: string) => !relative(source, path).split(sep).includes('__pycache__');

async function swap(target: string, pending: string, previous: string): Promise<void> {
  const moved = await rename(target, previous).then(
    () => true,
    (error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') return false;
      throw error;
    },
  );
  try {
    await rename(pending, target);
  } catch (error) {
    // Without this, a failed second rename would leave no entry at the target when the step is
    // tried again or given up.
    if (moved) await rename(previous, target);
    throw error;
  }
}

const updateInPlace = async (pending: string, target: string) =>
  (await stat(pending)).isDirectory() ? mirrorInPlace(pending, target) : cp(pending, target, { force: true });

/** A runtime of the first layout keeps its downloads inside the project, where a new project would lose them. */
export async function promoteLegacyRuntimeCaches(project: string): Promise<void> {
  for (const target of [runtimeUvCache(project), runtimeInterpreters(project)]) {
    const old = join(project, basename(target));
    // A target that exists already wins, and the old folder then stays where it is.
    if ((await isReachable(old)) && !(await isReachable(target))) await renameWithRetry(old, target, DIRECTORY_RENAME);
  }
}
