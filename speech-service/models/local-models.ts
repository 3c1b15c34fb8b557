/*
 * Judges whether a folder holds a usable model, and searches a directory tree for candidates. The
 * verdict comes from faultIn, which stops at the first fault it meets. The search tests only for
 * the describing file, so a folder it finds may still fail validation.
 */
import { existsSync } from 'node:fs';
import { opendir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { LocalModelCandidate, LocalModelValidation } from '#shared/wire/engines.ts';
import { ABOUT, manifestIn, presenceIn } from './manifest.ts';
import { ARCHITECTURE, readAbout } from './shelf.ts';

/** Whether a folder holds a whole model that the engines can speak with. */
export function validate(folder: string | undefined): Required<LocalModelValidation> {
  if (!folder) return { status: 'unconfigured', code: 'unconfigured' };
  const code = faultIn(folder);
  return code ? { status: 'invalid', code } : { status: 'valid', code: 'complete' };
}

function faultIn(folder: string) {
  if (!existsSync(join(folder, ABOUT))) return 'missing_assets';
  const about = readAbout(folder);
  if (about?.architecture === undefined) return 'invalid_metadata';
  if (about.architecture !== ARCHITECTURE) return 'incompatible_architecture';
  // Without a manifest the list of names is empty, and presenceIn calls an empty list incomplete,
  // so the verdict is missing_assets.
  const names = manifestIn(folder)?.files.map(({ path }) => path) ?? [];
  return presenceIn(folder, names).complete ? undefined : 'missing_assets';
}

export function describeFolder(path: string): LocalModelCandidate {
  const { name, architecture } = readAbout(path) ?? {};
  return {
    path,
    name: basename(path),
    model_name: name,
    model_type: architecture,
    validation: validate(path),
  };
}

const DEEPEST = 4;
const MOST_FOLDERS = 5000;
const MOST_FOUND = 50;

/** Every folder below this one that looks like a model. A picked home folder must not keep the search busy for ever. */
export async function discover(start: string, signal: AbortSignal) {
  const found: string[] = [];
  let seen = 0;
  let partial = false;
  const open = [{ path: start, depth: 0 }];
  while (open.length > 0 && seen < MOST_FOLDERS && found.length < MOST_FOUND) {
    signal.throwIfAborted();
    // Taking from the front searches level by level: if a limit ends the search, the folders
    // nearest the start have been looked at.
    const { path, depth } = open.shift()!;
    seen++;
    // A model's own folder is not searched further. With the start at depth 0, folders at depth 4
    // are still tested but no longer opened.
    if (existsSync(join(path, ABOUT))) found.push(path);
    else if (depth < DEEPEST) {
      try {
        // Symbolic links are not directories to isDirectory, so no link can lead the search in
        // circles.
        for await (const entry of await opendir(path))
          if (entry.isDirectory() && !entry.name.startsWith('.'))
            open.push({ path: join(path, entry.name), depth: depth + 1 });
      } catch {
        // Folders of other accounts stay closed.
        partial = true;
      }
    }
  }
  return { limited: open.length > 0, partial, candidates: found };
}
