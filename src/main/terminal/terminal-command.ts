import { lstat, mkdir, readlink, rm, stat, symlink, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { TerminalCommandStatus } from '#shared/wire/terminal.ts';
import { configureShells, shellsConfigured, type ShellHost } from './shell-profiles.ts';

export interface TerminalHost extends ShellHost {
  /** Of an installed application. */
  resources?: string | undefined;
  appImage?: string | undefined;
}

const commandOf = ({ home }: ShellHost) => join(home, '.local/bin/ondrelle');
const inPath = (host: ShellHost) => (host.env['PATH'] ?? '').split(':').includes(dirname(commandOf(host)));

async function unlessMissing<Value>(reading: Promise<Value>): Promise<Value | undefined> {
  try {
    return await reading;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
}

/** What the command runs. Undefined where the installer has brought a command, or the application may not stay. */
async function commandTarget({ platform, resources, appImage, env }: TerminalHost): Promise<string | undefined> {
  if (platform === 'win32' || env['SNAP']) return undefined;
  // Opened from where it was downloaded to: the next time it lies somewhere else.
  if (!resources || resources.includes('/AppTranslocation/') || resources.startsWith('/Volumes/')) return undefined;
  const target = platform === 'darwin' ? join(resources, 'cli/ondrelle') : appImage;
  return target && (await unlessMissing(stat(target))) ? target : undefined;
}

async function runsTarget(command: string, target: string): Promise<boolean> {
  const link = await unlessMissing(lstat(command));
  if (link?.isSymbolicLink() && (await readlink(command)) === target) return true;
  const [found, wanted] = await Promise.all([command, target].map((path) => unlessMissing(stat(path))));
  return found !== undefined && found.ino === wanted?.ino && found.dev === wanted.dev;
}

/** Left by a copy of this application that was moved or replaced; never another program's. */
async function isStaleOwnLink(command: string): Promise<boolean> {
  if (!(await lstat(command)).isSymbolicLink() || (await unlessMissing(stat(command)))) return false;
  const target = await readlink(command);
  return target.endsWith('/Contents/Resources/cli/ondrelle') || /^ondrelle.*\.appimage$/i.test(basename(target));
}

/** False: there is nothing to link, or another program has this name. */
async function linkTerminalCommand(host: TerminalHost): Promise<boolean> {
  const target = await commandTarget(host);
  if (target === undefined) return false;
  const command = commandOf(host);
  await mkdir(dirname(command), { recursive: true });
  if (await unlessMissing(lstat(command))) {
    if (await runsTarget(command, target)) return true;
    if (!(await isStaleOwnLink(command))) return false;
    await rm(command);
  }
  await symlink(target, command);
  return true;
}

/** Leaves alone what is no link to this application. */
export async function removeTerminalCommand(host: TerminalHost): Promise<void> {
  const command = commandOf(host);
  const target = await commandTarget(host);
  const link = await unlessMissing(lstat(command));
  if (target !== undefined && link?.isSymbolicLink() && (await runsTarget(command, target))) await rm(command);
}

export async function terminalCommandStatus(host: TerminalHost): Promise<TerminalCommandStatus> {
  const target = await commandTarget(host);
  const command = commandOf(host);
  return {
    supported: target !== undefined,
    linked: target !== undefined && (await runsTarget(command, target)),
    onPath: inPath(host) || (await shellsConfigured(host)),
    command,
  };
}

export async function addTerminalCommandToPath(host: TerminalHost): Promise<TerminalCommandStatus> {
  if (await linkTerminalCommand(host)) await configureShells(host);
  return await terminalCommandStatus(host);
}

/** Shells are set up once: whoever removes the lines doesn't find them again. `note` remembers that. */
export async function setUpTerminalCommand(host: TerminalHost, note: string): Promise<void> {
  if (!(await linkTerminalCommand(host)) || (await unlessMissing(lstat(note)))) return;
  if (!inPath(host)) await configureShells(host);
  await writeFile(note, `${JSON.stringify({ schema: 1, configured: true })}\n`, { flag: 'wx' });
}
