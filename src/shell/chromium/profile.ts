import { mkdir, readlink, rm, rmdir, statfs } from 'node:fs/promises';
import { connect } from 'node:net';
import { hostname } from 'node:os';
import { dirname, join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { mendDatabases } from './mend-databases.ts';

const PATIENCE_MS = 10_000;
/** With less the browser starts, but never gets as far as a window. */
const LEAST_ROOM = 8 << 20;

/** A running browser listens on a socket of its profile. */
async function inUse(profileDir: string): Promise<boolean> {
  const path = await readlink(join(profileDir, 'SingletonSocket')).catch(() => undefined);
  if (!path) return false;
  return new Promise((resolve) => {
    const socket = connect(path, () => {
      socket.destroy();
      resolve(true);
    });
    socket.on('error', () => resolve(false));
  });
}

/** A killed browser leaves the folder of its socket among the temporary files. The same mark in both says whose it is. */
async function removeSocketFolder(profileDir: string): Promise<void> {
  try {
    const folder = dirname(await readlink(join(profileDir, 'SingletonSocket')));
    const [own, other] = await Promise.all([profileDir, folder].map((at) => readlink(join(at, 'SingletonCookie'))));
    if (folder === profileDir || own !== other) return;
    await Promise.all(['SingletonSocket', 'SingletonCookie'].map((name) => rm(join(folder, name), { force: true })));
    await rmdir(folder);
  } catch {
    // The browser has ended well, or this isn't the computer that it ran on.
  }
}

/** Ends the browser that uses the profile, unless that runs on another computer. */
async function endUser(profileDir: string): Promise<void> {
  const mark = await readlink(join(profileDir, 'SingletonLock')).catch(() => '');
  const pid = mark.startsWith(`${hostname()}-`) ? Number(mark.slice(hostname().length + 1)) : 0;
  try {
    if (pid > 0) process.kill(pid, 'SIGKILL');
  } catch {
    // It has just ended, or it is not ours to end.
  }
}

/**
 * The folder on which a browser can start now.
 *
 * The sole instance always gets the same one, where the pages' storage lies. A browser that outlived a killed host is
 * still saving there: its end is awaited, or the new one would hand over to it and leave. One that hangs is ended.
 * Further instances, where they are allowed, take the next free folder.
 */
export async function freeProfile(base: string, sole: boolean): Promise<string> {
  const started = Date.now();
  let profileDir = base;
  for (let next = 2; await inUse(profileDir);) {
    if (!sole) profileDir = `${base}-${next++}`;
    else {
      const waited = Date.now() - started;
      if (waited > 2 * PATIENCE_MS) {
        throw new Error(`Another browser does not let go of the application's folder ${base}`);
      }
      if (waited > PATIENCE_MS) await endUser(profileDir);
      await sleep(20);
    }
  }
  await mkdir(profileDir, { recursive: true, mode: 0o700 });
  const { bavail, bsize } = await statfs(profileDir);
  if (bavail * bsize < LEAST_ROOM) throw new Error(`The disk is full. Make some room for ${profileDir}`);
  // These marks hold the computer's name. After a crash and a change of the name, the browser would take the folder
  // for one that another computer uses, and wait.
  const marks = ['SingletonLock', 'SingletonSocket', 'SingletonCookie'];
  const remove = (names: readonly string[]) =>
    Promise.all(names.map((name) => rm(join(profileDir, name), { recursive: true, force: true })));
  // The helper registers anew at every start; on a damaged trace of the last time the browser would wait for ever.
  const traces = ['Database', 'ScriptCache'].map((name) => join('Default/Service Worker', name));
  await Promise.all([
    removeSocketFolder(profileDir).then(() => remove(marks)),
    remove(traces),
    mendDatabases(profileDir),
  ]);
  return profileDir;
}
