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

export async function startKeyring(): Promise<Keyring> {
  const folder = await mkdtemp(join(tmpdir(), 'ondrelle-keyring-'));
  const home = { HOME: folder, XDG_DATA_HOME: join(folder, 'data'), XDG_RUNTIME_DIR: join(folder, 'run') };
  await mkdir(home.XDG_RUNTIME_DIR, { mode: 0o700 });
  const script = `
    printf secret | gnome-keyring-daemon --unlock --components=secrets >&2 || exit
    echo "$DBUS_SESSION_BUS_ADDRESS"
    read until_closed`;
  const bus = spawn('dbus-run-session', ['--', 'sh', '-c', script], { env: { PATH: process.env['PATH'], ...home } });
  const ended = once(bus, 'close');
  const address = await Promise.race([once(createInterface(bus.stdout), 'line'), ended]);
  if (typeof address[0] !== 'string') throw new Error('The keyring did not start');
  return {
    env: { DBUS_SESSION_BUS_ADDRESS: address[0] },
    async close() {
      bus.stdin.end();
      await ended;
      await rm(folder, { recursive: true, force: true });
    },
  };
}
