import { access } from 'node:fs/promises';
import { isAbsolute } from 'node:path';
import { fileURLToPath } from 'node:url';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { ShellDesktop } from '#shell/port.ts';

const OPEN_EXTERNAL_PROTOCOLS = ['http:', 'https:', 'file:', 'mailto:'];

/** Shows an item in the system's file manager, which would say nothing of one that isn't there. */
export async function revealPath(desktop: Pick<ShellDesktop, 'showInFolder'>, path: string): Promise<void> {
  if (!isAbsolute(path)) throw new Error('revealPath needs an absolute path');
  await access(path).catch(() => {
    const message = `${path} is no longer there. It was moved or deleted, or its drive is not connected.`;
    throw new KnownFailure(message, { kind: 'file_gone', path });
  });
  await desktop.showInFolder(path);
}

/** Opens a file with its program, or an address with the system's handler for it. */
export async function openExternal(desktop: Pick<ShellDesktop, 'openPath' | 'openUrl'>, target: string): Promise<void> {
  if (isAbsolute(target)) return await openFile(desktop, target);
  const url = new URL(target);
  if (!OPEN_EXTERNAL_PROTOCOLS.includes(url.protocol)) throw new Error(`Refusing to open ${url.protocol} URLs`);
  if (url.protocol !== 'file:') return await desktop.openUrl(url.href);
  if (url.host !== '') throw new Error('Refusing to open files of another computer');
  await openFile(desktop, fileURLToPath(url));
}

/** Addresses can come from answers of a remote backend: a click must not start a program from somebody's share. */
async function openFile(desktop: Pick<ShellDesktop, 'openPath'>, path: string): Promise<void> {
  if (/^[\\/]{2}/.test(path)) throw new Error('Refusing to open files of another computer');
  await desktop.openPath(path);
}
