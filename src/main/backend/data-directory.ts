import { readFileSync } from 'node:fs';
import { isAbsolute, join, resolve } from 'node:path';
import { holdsFiles } from '#main/files/folder-contents.ts';
import { readSetting } from '#shared/utils/shared-settings.ts';
import { legacyStorage } from './earlier-build.ts';

/** Where a backend keeps what it keeps, unless something names another place. */
export interface BackendPlaces {
  dataDir: string;
  /** The settings that host and backend share. */
  envFile: string;
}

export interface DataDirectoryHost {
  env: NodeJS.ProcessEnv;
  platform: NodeJS.Platform;
  home: string;
  /** The backend's working folder: what a relative setting is relative to. */
  cwd: string;
  /** Default: those of the full backend. */
  places?: BackendPlaces | undefined;
  /** The folder for runtime and data together that was chosen at the first start; asked each time, for it can change. */
  scopedRoot?: (() => string | undefined) | undefined;
  /** Where the data was last moved to. */
  movedTo?: (() => string | undefined) | undefined;
  /** Where the earlier desktop application may have left its configuration. */
  earlierRoots?: readonly string[] | undefined;
}

/**
 * The folder in which the backend keeps everything. The one place that decides it: the backend is started with the
 * answer, and whoever reads or moves its files asks here too. In this order: the host's own variable, the setting that
 * a move of the folder leaves in the shared settings, the folder chosen at the first start, what the earlier
 * application used, the backend's usual place. Where the settings were lost, the host's own note of the move stands in.
 */
export function backendDataDir(host: DataDirectoryHost): string {
  const { env, cwd, scopedRoot, movedTo, earlierRoots = [], places = fullBackendPlaces(host) } = host;
  const settings = readSettings(sharedSettingsFile(host));
  const named = namedByHost(env) ?? readSetting(settings, 'KESTRANE_DATA_DIR')?.trim();
  if (named) return resolve(cwd, named);
  const root = scopedRoot?.();
  const usual = root ? join(root, 'data') : (legacyStorage(earlierRoots).data ?? places.dataDir);
  const moved = isBlank(settings) ? movedTo?.() : undefined;
  return moved !== undefined && (holdsFiles(moved) || !holdsFiles(usual)) ? moved : usual;
}

/** A power cut can leave nothing of a file but its length. */
const isBlank = (settings: string) => /^[\s\0]*$/.test(settings);

/** The folder that the host's own environment names: it wins over every setting. */
export const namedByHost = (env: NodeJS.ProcessEnv): string | undefined =>
  env['KESTRANE_DATA_DIR']?.trim() || undefined;

/** Where a move of the data folder leaves its setting, for host and backend to read. */
export function sharedSettingsFile(host: Omit<DataDirectoryHost, 'cwd'>): string {
  const { env, places = fullBackendPlaces(host) } = host;
  return env['KESTRANE_ENV_FILE']?.trim() || places.envFile;
}

function fullBackendPlaces({ env, platform, home }: Omit<DataDirectoryHost, 'cwd'>): BackendPlaces {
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
