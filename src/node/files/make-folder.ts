import { mkdirSync, readFileSync } from 'node:fs';
import { mkdir, readFile } from 'node:fs/promises';
import { isAbsolute, join, relative, sep } from 'node:path';

/** The folder in which a process works, with a file that proves it to be still the same one. */
interface Home {
  folder: string;
  mark?: { path: string; texts: readonly string[] } | undefined;
  /** Called before anything is written, where the mark itself could not be written yet. */
  hold?: () => Promise<void>;
}

let home: Home | undefined;

/**
 * From now on nothing makes this folder anew: in the place of a drive that was pulled out, or of a folder that was renamed,
 * it would pass for an empty one.
 */
export const workIn = (folder: Home): void => void (home = folder);

const OWN = { recursive: true, mode: 0o700 };

/** Makes a folder with all that lead to it, unless this process works above it in one that has gone. */
export async function makeFolder(path: string): Promise<void> {
  const own = home && placesIn(home.folder, path);
  if (!home || !own) {
    await mkdir(path, OWN);
    return;
  }
  await home.hold?.();
  const { mark } = home;
  if (mark) requireMark(home, mark.texts, await readFile(mark.path, 'utf8').catch(nothingWhereMissing));
  for (const place of own) await mkdir(place, OWN.mode).catch(unlessThere);
}

/** The same at once. */
export function makeFolderNow(path: string): void {
  const own = home && placesIn(home.folder, path);
  if (!home || !own) {
    mkdirSync(path, OWN);
    return;
  }
  const { mark } = home;
  if (mark) requireMark(home, mark.texts, readNow(mark.path));
  for (const place of own)
    try {
      mkdirSync(place, OWN.mode);
    } catch (error) {
      unlessThere(error);
    }
}

/** The folders from below `folder` down to `path`; undefined where that lies elsewhere. */
function placesIn(folder: string, path: string): string[] | undefined {
  const rest = relative(folder, path);
  if (rest === '..' || rest.startsWith(`..${sep}`) || isAbsolute(rest)) return undefined;
  const names = rest.split(sep).filter(Boolean);
  return names.map((_, index) => join(folder, ...names.slice(0, index + 1)));
}

/** In the form of the system's own errors, which people read in their own words. */
const failure = (code: string, what: string, { folder }: Home) =>
  Object.assign(new Error(`${code}: ${what}, open '${folder}'`), { code });

function requireMark(own: Home, texts: readonly string[], found: string | undefined) {
  if (found === undefined) throw failure('ENOENT', 'no such file or directory', own);
  if (!texts.includes(found)) throw failure('EREPLACED', 'another folder lies in its place', own);
}

function unlessThere(error: unknown) {
  if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
}

/** A disk that doesn't answer is another matter. */
function nothingWhereMissing(error: unknown): undefined {
  if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
}

function readNow(path: string) {
  try {
    return readFileSync(path, 'utf8');
  } catch (error) {
    return nothingWhereMissing(error);
  }
}
