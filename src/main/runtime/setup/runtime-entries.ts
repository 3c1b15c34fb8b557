import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { contents } from '#main/files/folder-contents.ts';
import { isLibrary } from '#main/files/library.ts';
import { looksLikeModels } from '#main/files/ownership.ts';
import { leavesRuntimeMark } from '#main/runtime/install/markers.ts';

/** The folders of a runtime inside its root. */
export const RUNTIME_ENTRIES: readonly string[] = ['project', '.uv-cache', '.python', '.tmp', 'tmp', '.wheel-prefetch'];

/** In doubt all of them: then nothing is removed. */
export function existingRuntimeEntries(root: string): string[] {
  const names = contents(root)?.map((name) => name.toLowerCase());
  return RUNTIME_ENTRIES.filter((entry) => !names || names.includes(entry));
}

/**
 * Whether a folder is somebody else's, so that no runtime may be made in it. One that this application has used before, as
 * its runtime, data or models prove, is not. `bundle`: the backend's sources of this application.
 */
export function holdsStrangersFiles(root: string, bundle: string): boolean {
  const verdicts = contents(root)?.map((name) => judge(root, name, bundle));
  if (!verdicts || verdicts.includes('in the way')) return true;
  return verdicts.includes('other') && !verdicts.includes('own');
}

function judge(root: string, name: string, bundle: string): 'own' | 'free' | 'other' | 'in the way' {
  const kind = name.toLowerCase();
  if (!['project', 'data', 'models'].includes(kind)) return RUNTIME_ENTRIES.includes(kind) ? 'free' : 'other';
  const folder = join(root, name);
  const inside = contents(folder);
  if (inside?.length === 0) return 'free';
  if (inside && kind === 'models') return looksLikeModels(inside) ? 'own' : 'other';
  const own = inside && (kind === 'data' ? isLibrary(folder, inside) : isRuntimeProject(folder, inside, bundle));
  // What stands here would be written over.
  return own ? 'own' : 'in the way';
}

const isRuntimeProject = (folder: string, inside: readonly string[], bundle: string) =>
  leavesRuntimeMark(inside) || isBackendProject(folder, bundle);

/** Of the first editions, which left no mark. */
function isBackendProject(folder: string, bundle: string): boolean {
  const [own, found] = [bundle, folder].map(projectName);
  return found !== undefined && found === own;
}

function projectName(folder: string): string | undefined {
  try {
    return /^name\s*=\s*(["'])(.+?)\1/m.exec(readFileSync(join(folder, 'pyproject.toml'), 'utf8'))?.[2];
  } catch {
    return undefined;
  }
}
