import { readFileSync } from 'node:fs';
import { isAbsolute, join, resolve } from 'node:path';

/** Where a backend keeps what it keeps, unless something names another place. */
export interface BackendPlaces {
  dataDir: string;
  /** The settings that host and backend share. */
  envFile: string;
}

export interface DataFolderHost {
  env: NodeJS.ProcessEnv;
  platform: NodeJS.Platform;
  home: string;
  /** The backend's working folder: what a relative setting is relative to. */
  cwd: string;
  places?: BackendPlaces | undefined;
}

/**
 * The folder in which the backend keeps everything. The one place that decides it: the backend is started with the
 * answer, and whoever reads or moves its files asks here too. In this order: the host's own variable, the setting that
 * a move of the folder leaves in the shared settings, the backend's usual place.
 */
export function backendDataDir(host: DataFolderHost): string {
  const { env, cwd, places = fullBackendPlaces(host) } = host;
  const envFile = env['KESTRANE_ENV_FILE']?.trim() || places.envFile;
  const chosen = env['KESTRANE_DATA_DIR']?.trim() || readDataDirectorySetting(envFile)?.trim();
  return chosen ? resolve(cwd, chosen) : places.dataDir;
}

function fullBackendPlaces({ env, platform, home }: DataFolderHost): BackendPlaces {
  const envFile = join(home, '.config/kestrane/env');
  if (platform === 'darwin') return { envFile, dataDir: join(home, 'Library/Application Support/Kestrane') };
  const roaming = env['APPDATA']?.trim();
  if (platform === 'win32' && roaming && isAbsolute(roaming)) return { envFile, dataDir: join(roaming, 'Kestrane') };
  return { envFile, dataDir: join(home, '.kestrane') };
}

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
