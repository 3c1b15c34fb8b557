import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

/** A desktop's keyring of its own, unlocked. */
export interface Keyring {
  /** For programs that are to use it. */
  env: { DBUS_SESSION_BUS_ADDRESS: string };
  close(): Promise<void>;
}

/** Undefined where the programs for it are not installed. */
export async function startKeyring(): Promise<Keyring | undefined> {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-keyring-'));
  const home = { HOME: folder, XDG_DATA_HOME: join(folder, 'data'), XDG_RUNTIME_DIR: join(folder, 'run') };
  await mkdir(home.XDG_RUNTIME_DIR, { mode: 0o700 });
  // The keyring is a child of the shell, and ends with the bus.
  const script =
    'printf secret | gnome-keyring-daemon --unlock --components=secrets >&2 && echo "$DBUS_SESSION_BUS_ADDRESS" && read wait';
  const bus = spawn('dbus-run-session', ['--', 'sh', '-c', script], { env: { PATH: process.env['PATH'], ...home } });
  const ended = once(bus, 'close').catch(() => {});
  const address = await Promise.race([once(createInterface(bus.stdout), 'line'), ended]);
  const close = async () => {
    bus.stdin.end();
    await ended;
    await rm(folder, { recursive: true, force: true });
  };
  if (typeof address?.[0] === 'string') return { env: { DBUS_SESSION_BUS_ADDRESS: address[0] }, close };
  await close();
  return undefined;
}
