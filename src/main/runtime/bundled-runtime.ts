/*
 * Finds the Python interpreter shipped in the resources folder and builds the environment
 * variables for a backend that runs from there. The interpreter's path comes from a manifest and
 * has to pass a check before it is returned; a failure throws. Data, caches and settings are
 * pointed to the user data folder, programs to the resources and system folders.
 */
import { existsSync } from 'node:fs';
import { delimiter, isAbsolute, join, relative, resolve } from 'node:path';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';

const manifest = v.object({ schemaVersion: v.literal(1), python: v.string() });

/** The interpreter that was shipped inside the application. Nothing else is ever run in its place. */
export function bundledPython(resourcesFolder: string): string {
  const folder = join(resourcesFolder, 'python-runtime');
  const shipped = readJson(join(folder, 'manifest.json'), manifest);
  if (!shipped) throw new Error('Invalid bundled Python manifest');
  const python = resolve(folder, shipped.python);
  // An empty result is the folder itself, a leading `..` lies outside it, and an absolute one is
  // on another Windows drive. A manifest with `../other/python` gives just that text here and is
  // refused.
  const inside = relative(folder, python);
  if (!inside || inside.startsWith('..') || isAbsolute(inside) || !existsSync(python)) {
    throw new Error('Invalid bundled Python executable');
  }
  return python;
}

/** Keeps everything that the backend writes inside the application's own container. */
export function bundledRuntimeEnv(resourcesFolder: string, userDataFolder: string): Record<string, string> {
  const own = (...names: string[]) => join(userDataFolder, ...names);
  const tools = join(resourcesFolder, 'media-tools');
  // The order matters: shipped tools win over system programs of the same name.
  const path = [tools, join(resourcesFolder, 'python-runtime/bin'), '/usr/bin', '/bin', '/usr/sbin', '/sbin'];
  return {
    ONDRELLE_BUNDLED_CODE_ONLY: '1',
    ONDRELLE_BUNDLED_RESOURCES: resourcesFolder,
    ONDRELLE_SANDBOX_BOOKMARKS: own('security-scoped-directories.json'),
    PYTHONNOUSERSITE: '1',
    PYTHONDONTWRITEBYTECODE: '1',
    KESTRANE_DATA_DIR: own('data'),
    KESTRANE_CACHE_DIR: own('models'),
    HF_HOME: own('models'),
    HF_HUB_CACHE: own('models'),
    XDG_CACHE_HOME: own('cache'),
    XDG_DATA_HOME: own('data'),
    XDG_CONFIG_HOME: own('config'),
    MPLCONFIGDIR: own('cache', 'matplotlib'),
    NUMBA_CACHE_DIR: own('cache', 'numba'),
    FFMPEG_PATH: join(tools, 'ffmpeg'),
    FFPROBE_PATH: join(tools, 'ffprobe'),
    KESTRANE_FFPROBE_PATH: join(tools, 'ffprobe'),
    PATH: path.join(delimiter),
  };
}
