import { readFileSync } from 'node:fs';
import { isAbsolute, join, resolve } from 'node:path';
import { dataDirectorySetting } from '#shared/utils/data-directory-setting.ts';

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
  const chosen =
    env['KESTRANE_DATA_DIR']?.trim() || dataDirectorySetting(readSettings(sharedSettingsFile(host)))?.trim();
  return chosen ? resolve(cwd, chosen) : places.dataDir;
}

/** Where a move of the data folder leaves its setting, for host and backend to read. */
export function sharedSettingsFile(host: Omit<DataFolderHost, 'cwd'>): string {
  const { env, places = fullBackendPlaces(host) } = host;
  return env['KESTRANE_ENV_FILE']?.trim() || places.envFile;
}

function fullBackendPlaces({ env, platform, home }: Omit<DataFolderHost, 'cwd'>): BackendPlaces {
  const envFile = join(home, '.config/kestrane/env');
  if (platform === 'darwin') return { envFile, dataDir: join(home, 'Library/Application Support/Kestrane') };
  const roaming = env['APPDATA']?.trim();
  if (platform === 'win32' && roaming && isAbsolute(roaming)) return { envFile, dataDir: join(roaming, 'Kestrane') };
  return { envFile, dataDir: join(home, '.kestrane') };
}

function readSettings(path: string): string {
  try {
    return readFileSync(path, 'utf8');
  } catch {
    return '';
  }
}
