import { open, stat } from 'node:fs/promises';
import { dirname, extname, join } from 'node:path';
import { isProgram, toolSearchDirs, type ToolHost } from '#main/backend/tool-paths.ts';

export interface AgentCommand {
  executable: string;
  /** Before the agent's own arguments: the script that the executable runs, or nothing. */
  prefix: readonly string[];
}

const WINDOWS_DRIVE = /^\/mnt\/[a-z]\//i;
const WINDOWS_PROGRAM = /\.(?:exe|com|cmd|bat)$/i;
const STARTS_WINDOWS_PROGRAM = /^\s*exec\b.*\.exe(?:["'\s]|$)/im;
const LAUNCHER_TARGET = /(["'])([^"'\r\n]+\.(?:exe|[cm]?js))\1/gi;
const LAUNCHER_FOLDER = /%~?dp0%?[\\/]?/gi;
/** Of a launcher, which is a few lines long. Programs can be large. */
const READ_BYTES = 65_536;

/** Where the user's programs are searched, and in what environment they run. */
export async function envWithToolPath(host: ToolHost): Promise<NodeJS.ProcessEnv> {
  const others = Object.entries(host.env).filter(([name]) => name.toUpperCase() !== 'PATH');
  const separator = host.platform === 'win32' ? ';' : ':';
  return { ...Object.fromEntries(others), PATH: (await toolSearchDirs(host)).join(separator) };
}

/** The program that a command word stands for, if it can be started here. */
export async function locate(command: string, host: ToolHost): Promise<AgentCommand | undefined> {
  const folders = await toolSearchDirs(host);
  if (host.platform === 'win32') return await locateOnWindows(command, folders);
  for (const folder of folders) {
    const path = join(folder, command);
    // Only the first one counts, as in a terminal.
    if (await isProgram(path)) return (await isForWindows(path)) ? undefined : { executable: path, prefix: [] };
  }
  return undefined;
}

/** Linux inside Windows sees the programs of both, and can't talk to the other's through pipes and paths of its own. */
async function isForWindows(path: string): Promise<boolean> {
  if (WINDOWS_PROGRAM.test(path)) return true;
  if (!WINDOWS_DRIVE.test(path)) return false;
  const text = await readStart(path).catch(() => undefined);
  return text === undefined || STARTS_WINDOWS_PROGRAM.test(text);
}

async function locateOnWindows(command: string, folders: readonly string[]): Promise<AgentCommand | undefined> {
  const found = async (extensions: readonly string[]) => {
    for (const folder of folders) {
      for (const extension of extensions) {
        const path = join(folder, command + extension);
        if (await isProgram(path)) return path;
      }
    }
    return undefined;
  };
  const program = await found(['.com', '.exe']);
  if (program) return { executable: program, prefix: [] };
  const launcher = await found(['.bat', '.cmd']);
  return launcher ? await launchedBy(launcher).catch(() => undefined) : undefined;
}

/** A launcher can't be started without a shell, which would read the arguments as its own. What it starts can. */
async function launchedBy(launcher: string): Promise<AgentCommand | undefined> {
  for (const [, , target] of (await readStart(launcher)).matchAll(LAUNCHER_TARGET)) {
    const path = target!.replace(LAUNCHER_FOLDER, () => `${dirname(launcher)}/`).replaceAll('\\', '/');
    // Launchers look for an interpreter beside them first; the program comes after it.
    if (/(?:^|\/)node\.exe$/i.test(path)) continue;
    if (!(await stat(path).catch(() => undefined))?.isFile()) return undefined;
    return extname(path).toLowerCase() === '.exe'
      ? { executable: path, prefix: [] }
      : { executable: process.execPath, prefix: [path] };
  }
  return undefined;
}

async function readStart(path: string): Promise<string> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.alloc(READ_BYTES), 0, READ_BYTES, 0);
    return buffer.toString('utf8', 0, bytesRead);
  } finally {
    await file.close();
  }
}
