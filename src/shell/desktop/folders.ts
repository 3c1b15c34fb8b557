/*
 * Works out per-platform folder paths from an application's name and the environment; it neither
 * creates them nor checks that they exist.
 */
import { homedir } from 'node:os';
import { join } from 'node:path';

/** Where the system keeps the data of this user's applications. */
export function defaultUserDataDir(name: string): string {
  const home = homedir();
  if (process.platform === 'win32') return join(process.env['APPDATA'] ?? join(home, 'AppData', 'Roaming'), name);
  if (process.platform === 'darwin') return join(home, 'Library', 'Application Support', name);
  // An empty XDG_CONFIG_HOME counts as unset, since joining it would give a relative path.
  return join(process.env['XDG_CONFIG_HOME'] || join(home, '.config'), name);
}

export function logsDir(name: string, userDataDir: string): string {
  return process.platform === 'darwin' ? join(homedir(), 'Library', 'Logs', name) : join(userDataDir, 'logs');
}
