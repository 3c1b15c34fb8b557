import { isAbsolute, join } from 'node:path';
import * as v from 'valibot';
import { readJson } from '#node/files/read-json.ts';
import { soundValues } from '#shared/utils/stored.ts';

const EARLIER_APP_ID = 'com.halvorn.kestrane-studio';

/** Where the earlier desktop application kept its own files, its `config.json` among them. Nothing here changes them. */
export function legacyShellRoots({
  env,
  platform,
  home,
}: {
  env: NodeJS.ProcessEnv;
  platform: NodeJS.Platform;
  home: string;
}): string[] {
  if (platform === 'darwin') return [join(home, 'Library/Application Support', EARLIER_APP_ID)];
  const parents =
    platform === 'win32'
      ? [env['LOCALAPPDATA'], env['APPDATA']]
      : [env['XDG_DATA_HOME'] || join(home, '.local/share'), env['XDG_CONFIG_HOME'] || join(home, '.config')];
  return parents
    .filter((parent) => parent !== undefined && parent !== '')
    .map((parent) => join(parent!, EARLIER_APP_ID));
}

export interface EarlierStorage {
  data?: string;
  models?: string;
}

/** The folders that the earlier application was told to use; the first of its configurations that names any counts. */
export function legacyStorage(roots: readonly string[]): EarlierStorage {
  for (const root of roots) {
    const config = readConfig(join(root, 'config.json'));
    const folder = (snake: string, camel: string) => {
      const path = (config[snake] ?? config[camel])?.trim();
      return path !== undefined && isAbsolute(path) ? path : undefined;
    };
    const portable =
      (config['install_mode'] ?? config['installMode']) === 'portable'
        ? folder('portable_dir', 'portableDir')
        : undefined;
    const data = portable ? join(portable, 'data') : folder('data_dir', 'dataDir');
    const models = portable ? join(portable, 'data/models') : folder('models_dir', 'modelsDir');
    if (data ?? models) return { ...(data && { data }), ...(models && { models }) };
  }
  return {};
}

/** The runtimes that the earlier application has made. One that fits is used as it is. */
export const legacyShellRuntimeProjects = (roots: readonly string[]): string[] =>
  roots.flatMap((root) => {
    const config = readConfig(join(root, 'config.json'));
    const text = (snake: string, camel: string) => (config[snake] ?? config[camel] ?? '').trim();
    const portable = text('install_mode', 'installMode') === 'portable' && text('portable_dir', 'portableDir');
    const environment = text('env_dir', 'envDir');
    return [
      ...(portable ? [join(portable, 'env/project')] : environment ? [join(environment, 'project')] : []),
      join(root, 'project'),
    ];
  });

const readConfig = (path: string) => readJson(path, soundValues(v.string())) ?? {};
