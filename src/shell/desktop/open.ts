import { dirname } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { ShellDesktop } from '../port.ts';
import { run, type Finished } from './run.ts';

function openWithDefault(target: string): Promise<Finished> {
  if (process.platform === 'win32') return run('rundll32', ['url.dll,FileProtocolHandler', target]);
  return run(process.platform === 'darwin' ? 'open' : 'xdg-open', [target]);
}

const failure = ({ code, errors }: Finished) =>
  code === 0 ? '' : errors.trim() || `The system could not open it (${code ?? 'no program'})`;

async function showInFolder(path: string): Promise<unknown> {
  if (process.platform === 'win32') return run('explorer', [`/select,${path}`]);
  if (process.platform === 'darwin') return run('open', ['-R', path]);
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
  return code === 0 ? undefined : openWithDefault(dirname(path));
}

export const desktop: ShellDesktop = {
  async openUrl(url) {
    const text = failure(await openWithDefault(url));
    if (text) throw new Error(text);
  },
  async openPath(path) {
    return failure(await openWithDefault(path));
  },
  showInFolder(path) {
    void showInFolder(path);
  },
  // Linux has no such switch, and the other systems ask when the microphone is first used.
  microphone: () => 'unknown',
};
