/*
 * Works out which source checkout a picked folder stands for, or which of four reasons there is to
 * refuse it. The search goes upward first, from the folder through its parents, and only then one
 * level down among its children. A root that turns up must also pass a trial write. Results aren't
 * kept, so a second call looks at the disk again.
 */
import { mkdtemp, readdir, rmdir } from 'node:fs/promises';
import { dirname, join, resolve } from 'node:path';
import { isReachable } from '#main/files/facts.ts';

/** Service, application and desktop: only a checkout of Ondrelle has them all. */
const MARKERS = ['package.json', 'speech-service/index.ts', 'src/shell/port.ts'];
/** Where an installed application has its built files, seen from the folders around them. */
const INSTALLED = ['', 'resources', 'Contents/Resources'].map((folder) => join(folder, 'app/build.json'));

export type CheckoutRefusal = 'installed_app' | 'not_ondrelle' | 'not_git' | 'read_only';
export type Inspection = { ok: true; root: string } | { ok: false; reason: CheckoutRefusal };

/** Finds the checkout that the folder is, lies in, or was made in. */
export async function inspectSourceCheckout(picked: string): Promise<Inspection> {
  const around = withParents(resolve(picked));
  const folder = around[0]!;
  // The nearest root wins, since `around` begins with the folder itself. Children are read only if
  // neither the folder nor a parent is a root.
  const root = (await firstOf(around, isRoot)) ?? (await onlyCloneIn(folder));
  if (root) return (await isWritable(root)) ? { ok: true, root } : { ok: false, reason: 'read_only' };
  if (await firstOf(around, isInstalled)) return { ok: false, reason: 'installed_app' };
  // The markers are looked for in the folder alone: a copy with no `.git` around it gives
  // `not_git` when its top is picked, but `not_ondrelle` when its `src` is.
  const copied = !(await firstOf(around, isRepository)) && (await hasAll(folder, MARKERS));
  return { ok: false, reason: copied ? 'not_git' : 'not_ondrelle' };
}

export async function isOndrelleCheckout(path: string): Promise<boolean> {
  const found = await inspectSourceCheckout(path);
  // A subfolder of a checkout, or a folder around a single clone, leads to another root and so
  // gives false here.
  return found.ok && found.root === resolve(path);
}

function withParents(folder: string): string[] {
  const parent = dirname(folder);
  // `dirname` gives the file system root back unchanged, which ends the recursion: `/a/b` yields
  // `/a/b`, `/a` and `/`.
  return parent === folder ? [folder] : [folder, ...withParents(parent)];
}

async function firstOf(folders: readonly string[], test: (folder: string) => Promise<boolean>) {
  for (const folder of folders) if (await test(folder)) return folder;
  return undefined;
}

async function hasAll(folder: string, names: readonly string[]): Promise<boolean> {
  return (await Promise.all(names.map((name) => isReachable(join(folder, name))))).every(Boolean);
}
const isRepository = (folder: string) => hasAll(folder, ['.git']);
const isRoot = (folder: string) => hasAll(folder, ['.git', ...MARKERS]);

async function isInstalled(folder: string): Promise<boolean> {
  return (
    /\.app$/i.test(folder) ||
    (await firstOf(
      INSTALLED.map((name) => join(folder, name)),
      isReachable,
    )) !== undefined
  );
}

async function onlyCloneIn(folder: string): Promise<string | undefined> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const folders = entries.filter((entry) => entry.isDirectory() && !entry.name.startsWith('.'));
  const paths = folders.map(({ name }) => join(folder, name));
  const roots = await Promise.all(paths.map(isRoot));
  const clones = paths.filter((_, index) => roots[index]);
  // With two clones side by side nothing tells which one is meant, so neither is taken.
  return clones.length === 1 ? clones[0] : undefined;
}

/** Tried for real: permissions alone don't tell what a system's other rules forbid. */
async function isWritable(folder: string): Promise<boolean> {
  try {
    await rmdir(await mkdtemp(join(folder, '.ondrelle-write-check-')));
    return true;
  } catch {
    return false;
  }
}
