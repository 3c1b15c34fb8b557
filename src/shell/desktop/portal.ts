import { randomUUID } from 'node:crypto';
import { basename, dirname } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { FileFilter } from '../port.ts';
import { Bus } from './dbus.ts';
import type { Variant } from './dbus-values.ts';
import type { Asker } from './dialog-program.ts';

const PORTAL = 'org.freedesktop.portal.Desktop';
const BUS = { destination: 'org.freedesktop.DBus', path: '/org/freedesktop/DBus', interface: 'org.freedesktop.DBus' };
const CHOSEN = 0;
const GLOB = 0;

export interface FileQuestion {
  kind: 'file' | 'files' | 'directory' | 'save';
  title: string;
  start?: string;
  filters?: FileFilter[];
  asker: Asker;
}

/** Files are looked for whichever way their ending is written: cameras write "MP4". */
export const patternOf = (extension: string, kind: FileQuestion['kind']): string => {
  if (extension === '*') return '*';
  const anyCase = (letter: string) => `[${letter.toLowerCase()}${letter.toUpperCase()}]`;
  return `*.${kind === 'save' ? extension : extension.replace(/[a-z]/gi, anyCase)}`;
};

/** A path as the portal wants it: bytes with a closing NUL. */
const pathBytes = (path: string): Variant => ['ay', [...Buffer.from(`${path}\0`)]];

function options({ kind, start, filters = [] }: FileQuestion, token: string): [string, Variant][] {
  const list: [string, Variant][] = [['handle_token', ['s', token]]];
  if (kind === 'directory') list.push(['directory', ['b', true]]);
  if (kind === 'files') list.push(['multiple', ['b', true]]);
  if (start) list.push(['current_folder', pathBytes(start.endsWith('/') ? start : dirname(start))]);
  if (start && kind === 'save') list.push(['current_name', ['s', basename(start)]]);
  if (filters.length > 0) {
    const pattern = (extension: string) => [GLOB, patternOf(extension, kind)];
    list.push(['filters', ['a(sa(us))', filters.map(({ name, extensions }) => [name, extensions.map(pattern)])]]);
  }
  return list;
}

/**
 * Asks through the desktop's own dialog; no path when the user cancelled. Rejects where the desktop offers none, before
 * anything was shown.
 */
export async function askPortal(question: FileQuestion): Promise<string[]> {
  const { kind, title } = question;
  const { window, gone } = question.asker;
  const bus = await Bus.connect();
  try {
    gone?.throwIfAborted();
    // The dialog closes when nobody is left on the bus to hear its answer.
    gone?.addEventListener('abort', () => bus.close());
    const token = `ondrelle_${randomUUID().replaceAll('-', '')}`;
    // The answer may be there before the call returns.
    const answer = new Promise<unknown[]>((resolve) =>
      bus.onSignal.add(({ path, member, body }) => {
        if (member === 'Response' && path.endsWith(`/${token}`)) resolve(body);
      }),
    );
    // Its dialog goes with it, and no answer will come.
    const portalLost = new Promise<undefined>((resolve) =>
      bus.onSignal.add(({ member, body }) => {
        if (member === 'NameOwnerChanged' && body[0] === PORTAL && body[1] !== '') resolve(undefined);
      }),
    );
    const rule = `type='signal',sender='${BUS.destination}',member='NameOwnerChanged',arg0='${PORTAL}'`;
    await bus.call({ ...BUS, member: 'AddMatch', signature: 's', body: [rule] });
    await bus.call({
      destination: PORTAL,
      path: '/org/freedesktop/portal/desktop',
      interface: 'org.freedesktop.portal.FileChooser',
      member: kind === 'save' ? 'SaveFile' : 'OpenFile',
      signature: 'ssa{sv}',
      body: [window ? `x11:${window.toString(16)}` : '', title, options(question, token)],
    });
    const reply = await Promise.race([answer, portalLost, bus.closed]);
    if (!reply) return [];
    const [outcome, results] = reply as [number, [string, unknown][]];
    const files = (new Map(results).get('uris') ?? []) as string[];
    return outcome === CHOSEN ? files.map((file) => fileURLToPath(file)) : [];
  } finally {
    bus.close();
  }
}
