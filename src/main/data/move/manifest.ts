import { createHash } from 'node:crypto';
import { lstat, readdir, readlink } from 'node:fs/promises';
import { join } from 'node:path';
import { refusedPath } from '#shared/utils/known-failure.ts';

/** One thing in a folder tree. */
export interface ManifestEntry {
  /** Below the tree's root; the root itself is "". */
  path: string;
  kind: 'file' | 'directory' | 'link';
  /** Of a file, in bytes. */
  size: number;
  /** Where a link points, as it says itself. */
  link: string;
  mode: number;
  modified: Date;
  /** Of a file: moves on with every write. */
  written: string;
}

/** Everything in a tree, each folder before what is in it, sorted by name. Links are never followed. */
export async function manifest(root: string): Promise<ManifestEntry[]> {
  async function list(path: string): Promise<ManifestEntry[]> {
    const full = join(root, path);
    const { size, mode, mtime, mtimeNs, ...is } = await facts(full);
    const entry = { path, size: 0, link: '', mode, modified: mtime, written: '' };
    if (is.file) return [{ ...entry, kind: 'file', size, written: String(mtimeNs) }];
    if (is.link) return [{ ...entry, kind: 'link', link: await readlink(full) }];
    if (!is.directory) throw refusedPath('unsupported_entry', full);
    const inside = await Promise.all((await readdir(full)).sort().map((name) => list(join(path, name))));
    return [{ ...entry, kind: 'directory' }, ...inside.flat()];
  }
  return await list('');
}

async function facts(path: string) {
  const found = await lstat(path, { bigint: true });
  return {
    size: Number(found.size),
    mode: Number(found.mode & 0o7777n),
    mtime: found.mtime,
    mtimeNs: found.mtimeNs,
    file: found.isFile(),
    link: found.isSymbolicLink(),
    directory: found.isDirectory(),
  };
}

/** The same text for trees that hold the same things. */
export const contentOf = (entries: readonly ManifestEntry[]): string =>
  JSON.stringify(entries.map(({ path, kind, size, link }) => [path, kind, size, link]));

/** Another one after any change in the tree: a file can be written and keep its size. */
export const fingerprint = (entries: readonly ManifestEntry[]): string =>
  createHash('sha256')
    .update(contentOf(entries))
    .update(JSON.stringify(entries.map(({ written }) => written)))
    .digest('hex');

export const totalSize = (entries: readonly ManifestEntry[]): number =>
  entries.reduce((total, { size }) => total + size, 0);
