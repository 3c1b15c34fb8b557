import { readFileSync } from 'node:fs';
import { isAbsolute, join, resolve } from 'node:path';

export interface DataFolderHost {
  env: NodeJS.ProcessEnv;
  platform: NodeJS.Platform;
  home: string;
  /** The backend's working folder: what a relative setting is relative to. */
  cwd: string;
}

/**
 * The folder in which the backend keeps everything. The one place that decides it: the backend is started with the
 * answer, and whoever reads or moves its files asks here too. In this order: the host's own variable, the setting that
 * a move of the folder leaves in the user's environment file, the platform's usual place.
 */
export function backendDataDir({ env, platform, home, cwd }: DataFolderHost): string {
  const chosen = env['KESTRANE_DATA_DIR']?.trim() || readDataDirectorySetting(userEnvPath(env, home))?.trim();
  if (chosen) return resolve(cwd, chosen);
  if (platform === 'darwin') return join(home, 'Library/Application Support/Kestrane');
  const roaming = env['APPDATA']?.trim();
  if (platform === 'win32' && roaming && isAbsolute(roaming)) return join(roaming, 'Kestrane');
  return join(home, '.kestrane');
}

/** The settings that host and backend share. */
export const userEnvPath = (env: NodeJS.ProcessEnv, home: string): string =>
  env['KESTRANE_ENV_FILE']?.trim() || join(home, '.config/kestrane/env');

function readDataDirectorySetting(path: string): string | null {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch {
    return null;
  }
  const line = text.split(/\r?\n/).find((candidate) => candidate.startsWith('KESTRANE_DATA_DIR='));
  if (line === undefined) return null;
  const value = line.slice(line.indexOf('=') + 1).trim();
  const quoted = /^'((?:[^'\\]|\\.)*)'/.exec(value);
  if (quoted) return quoted[1]!.replace(/\\([\\'])/g, '$1');
  // Lines written by hand: double quotes, or a comment at the end.
  return /^"([^"]*)"/.exec(value)?.[1] ?? value.replace(/\s+#.*$/, '');
}
