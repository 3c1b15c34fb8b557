import { constants } from 'node:fs';
import { access, readdir, stat } from 'node:fs/promises';
import { posix, win32 } from 'node:path';

export interface ToolHost {
  env: NodeJS.ProcessEnv;
  platform: NodeJS.Platform;
  home: string;
  /** Programs that came with an installed application. */
  shippedTools?: string | undefined;
}

/**
 * Where a user's own programs lie. An application that was started from a file manager doesn't see what the shell adds
 * to the search path.
 */
export async function toolSearchDirs({ env, platform, home }: ToolHost): Promise<string[]> {
  const windows = platform === 'win32';
  const path = windows ? win32 : posix;
  const inherited = (env['PATH'] ?? env['Path'] ?? '').split(path.delimiter).filter(Boolean);
  const personal = ['.local/bin', '.cargo/bin', '.bun/bin', '.claude/local', '.volta/bin'].map((dir) =>
    path.join(home, dir),
  );
  const system = windows
    ? [
        path.join(env['APPDATA'] || path.join(home, 'AppData/Roaming'), 'npm'),
        path.join(env['LOCALAPPDATA'] || path.join(home, 'AppData/Local'), 'Programs/claude'),
      ]
    : [
        '/opt/homebrew/bin',
        '/usr/local/bin',
        path.join(home, '.npm-global/bin'),
        ...(await nodeVersions(path.join(home, '.nvm/versions/node'))).map((dir) => path.join(dir, 'bin')),
      ];
  return [...new Set([...inherited, ...personal, ...system])];
}

/** Newest first. */
async function nodeVersions(folder: string): Promise<string[]> {
  const names = await readdir(folder).catch(() => []);
  return names
    .flatMap((name) => {
      const match = /^v(\d+)\.(\d+)\.(\d+)$/.exec(name);
      return match ? [{ name, version: match.slice(1).map(Number) as [number, number, number] }] : [];
    })
    .toSorted(({ version: a }, { version: b }) => b[0] - a[0] || b[1] - a[1] || b[2] - a[2])
    .map(({ name }) => posix.join(folder, name));
}

/** The uv program on this machine, which the backend uses to install parts of its own. */
export async function findUv(host: ToolHost): Promise<string | undefined> {
  const windows = host.platform === 'win32';
  const shipped = host.shippedTools ? [host.shippedTools] : [];
  for (const dir of [...shipped, ...(await toolSearchDirs(host))]) {
    for (const name of windows ? ['uv.exe', 'uv'] : ['uv']) {
      const path = (windows ? win32 : posix).join(dir, name);
      if (await isProgram(path)) return path;
    }
  }
  return undefined;
}

export async function isProgram(path: string): Promise<boolean> {
  try {
    const facts = await stat(path);
    await access(path, constants.X_OK);
    return facts.isFile() && facts.size > 0;
  } catch {
    return false;
  }
}
