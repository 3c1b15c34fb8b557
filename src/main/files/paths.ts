import { lstat, readdir, realpath } from 'node:fs/promises';
import { isAbsolute, join, parse, relative, resolve, sep } from 'node:path';

/** A path as the file system compares it. */
export function normalized(path: string, platform: NodeJS.Platform = process.platform): string {
  const full = resolve(path);
  return platform === 'win32' ? full.toLocaleLowerCase('en-US') : full;
}

export const samePath = (one: string, other: string, platform?: NodeJS.Platform): boolean =>
  normalized(one, platform) === normalized(other, platform);

/** The folder itself, or something below it. */
export function within(path: string, root: string): boolean {
  const rest = relative(normalized(root), normalized(path));
  return rest !== '..' && !rest.startsWith(`..${sep}`) && !isAbsolute(rest);
}

export const strictlyWithin = (path: string, root: string): boolean => within(path, root) && !samePath(path, root);

/** The real path, whatever links lead there; null when nothing is there. */
export const canonical = (path: string): Promise<string | null> => realpath(path).catch(() => null);

/** The names of a path, after its root. */
export const components = (path: string): string[] =>
  path.slice(parse(path).root.length).split(/[\\/]/).filter(Boolean);

/** No line of a settings file could hold such a path. */
export const breaksLines = (path: string): boolean => ['\0', '\r', '\n'].some((letter) => path.includes(letter));

/** Whether anything is there, a link that leads nowhere included. */
export const exists = (path: string): Promise<boolean> =>
  lstat(path).then(
    () => true,
    (error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT' && error.code !== 'ENOTDIR') throw error;
      return false;
    },
  );

/** What is there of these names in a folder; with a star at its end, a name stands for all that begin so. */
export async function named(names: readonly string[], folder: string): Promise<string[]> {
  const there = await readdir(folder).catch(() => []);
  return names
    .flatMap((name) =>
      name.endsWith('*')
        ? there.filter((entry) => entry.startsWith(name.slice(0, -1)))
        : there.filter((entry) => entry === name),
    )
    .map((name) => join(folder, name));
}
