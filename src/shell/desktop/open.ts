import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import { atMost } from '#node/at-most.ts';
import { run } from '#node/programs/run.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { ShellDesktop } from '../port.ts';

/** A program that still runs by then has opened what it was given: some desktops wait for its end. */
const OPENED_AFTER_MS = 3000;

/** The opened program belongs to the user and outlives this application. */
function openWithDefault(target: string): Promise<void> {
  let opener = ['xdg-open'];
  if (process.platform === 'darwin') opener = ['open'];
  if (process.platform === 'win32') opener = ['rundll32', 'url.dll,FileProtocolHandler'];
  const [program, ...args] = opener as [string, ...string[]];
  const child = spawn(program, [...args, target], { detached: true, stdio: 'ignore' });
  child.unref();
  const ended = new Promise<void>((resolve, reject) => {
    const fail = () => reject(new KnownFailure(`No program could open ${target}`, { kind: 'no_opener', path: target }));
    child.once('error', fail);
    child.once('exit', (code) => (code === 0 ? resolve() : fail()));
  });
  return atMost(OPENED_AFTER_MS, ended);
}

async function showInFolder(path: string): Promise<void> {
  if (process.platform === 'win32') {
    // Its exit code tells nothing.
    await run('explorer', [`/select,${path}`]);
    return;
  }
  if (process.platform === 'darwin') {
    const failure = (await run('open', ['-R', path])).errors.trim();
    if (failure) throw new Error(failure);
    return;
  }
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
  if (code !== 0) await openWithDefault(dirname(path));
}

export const desktop: ShellDesktop = {
  openUrl: openWithDefault,
  openPath: openWithDefault,
  showInFolder,
  // Linux has no such switch, and the other systems ask when the microphone is first used.
  microphone: () => 'unknown',
};
