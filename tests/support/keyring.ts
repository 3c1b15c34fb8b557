import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdir, mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';

/** A desktop's keyring of its own, unlocked. */
export interface Keyring {
  /** For programs that are to use it. */
  env: { DBUS_SESSION_BUS_ADDRESS: string };
  /** As when its owner has left. Nobody is there to unlock it again. */
  lock(): Promise<void>;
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
  const env = { DBUS_SESSION_BUS_ADDRESS: address[0] };
  return {
    env,
    async lock() {
      const service = '/org/freedesktop/secrets';
      const method = 'org.freedesktop.Secret.Service.Lock';
      const call = ['--session', '--print-reply', '--dest=org.freedesktop.secrets', service, method];
      await promisify(execFile)('dbus-send', [...call, `array:objpath:${service}/collection/login`], {
        env: { ...process.env, ...env },
      });
    },
    async close() {
      bus.stdin.end();
      await ended;
      await rm(folder, { recursive: true, force: true });
    },
  };
}
