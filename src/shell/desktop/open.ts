import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { pathToFileURL } from 'node:url';
import { run } from '#node/programs/run.ts';
import type { ShellDesktop } from '../port.ts';

/** A program that still runs by then has opened what it was given: some desktops wait for its end. */
const OPENED_AFTER_MS = 3000;

/** Gives the system's failure text. The opened program belongs to the user and outlives this application. */
function openWithDefault(target: string): Promise<string> {
  let opener = ['xdg-open'];
  if (process.platform === 'darwin') opener = ['open'];
  if (process.platform === 'win32') opener = ['rundll32', 'url.dll,FileProtocolHandler'];
  const [program, ...args] = opener as [string, ...string[]];
  const child = spawn(program, [...args, target], { detached: true, stdio: 'ignore' });
  child.unref();
  const ended = new Promise<string>((resolve) => {
    const failure = `No program could open ${target}`;
    child.once('error', () => resolve(failure));
    child.once('exit', (code) => resolve(code === 0 ? '' : failure));
  });
  return Promise.race([ended, sleep(OPENED_AFTER_MS, '', { ref: false })]);
}

async function showInFolder(path: string): Promise<string> {
  if (process.platform === 'win32') {
    // Its exit code tells nothing.
    await run('explorer', [`/select,${path}`]);
    return '';
  }
  if (process.platform === 'darwin') return (await run('open', ['-R', path])).errors.trim();
  const file = pathToFileURL(path).href;
  const { code } = await run('gdbus', [
    'call',
    '--session',
    '--dest=org.freedesktop.FileManager1',
    '--object-path=/org/freedesktop/FileManager1',
    '--method=org.freedesktop.FileManager1.ShowItems',
    `['${file.replaceAll("'", '%27')}']`,
    '',
  ]);
  // Without a file manager that can point at a file, its folder has to do.
  return code === 0 ? '' : openWithDefault(dirname(path));
}

export const desktop: ShellDesktop = {
  async openUrl(url) {
    const failure = await openWithDefault(url);
    if (failure) throw new Error(failure);
  },
  openPath: openWithDefault,
  showInFolder,
  // Linux has no such switch, and the other systems ask when the microphone is first used.
  microphone: () => 'unknown',
};
