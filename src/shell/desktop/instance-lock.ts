import { createHash } from 'node:crypto';
import { mkdir, rmdir, stat, unlink } from 'node:fs/promises';
import { connect, createServer, type Socket } from 'node:net';
import { tmpdir, userInfo } from 'node:os';
import { join } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Off } from '../port.ts';
import type { DesktopSession } from './session.ts';

/** Longer paths are cut without a word, and two folders could then share one socket. */
const LONGEST_SOCKET_PATH = 100;
const GUARD_EXPIRES_MS = 5000;
const ANSWER_MS = 5000;

/** What a later start hands to the instance that runs. */
export interface Launch {
  argv: string[];
  session: DesktopSession;
}

async function socketPath(userDataDir: string): Promise<string> {
  const name = createHash('sha256').update(userDataDir).digest('hex').slice(0, 24);
  if (process.platform === 'win32') return `\\\\.\\pipe\\ondrelle-${name}`;
  await mkdir(userDataDir, { recursive: true, mode: 0o700 });
  const inside = join(userDataDir, 'instance.sock');
  if (Buffer.byteLength(inside) <= LONGEST_SOCKET_PATH) return inside;
  const { uid } = userInfo();
  const folder = join(tmpdir(), `ondrelle-${uid}`);
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const { uid: owner, mode } = await stat(folder);
  if (owner !== uid || (mode & 0o077) !== 0) throw new Error(`Another user can write to ${folder}`);
  return join(folder, `${name}.sock`);
}

function listen(path: string, receive: (launch: Launch) => void): Promise<Off | undefined> {
  const unread = new Set<Socket>();
  const server = createServer((socket) => {
    let text = '';
    unread.add(socket);
    socket.setEncoding('utf8').on('error', () => {});
    socket.on('close', () => unread.delete(socket));
    socket.on('data', (part: string) => {
      text += part;
      if (!text.endsWith('\n')) return;
      unread.delete(socket);
      const launch = readLaunch(text);
      // Another version may say more than this one understands. Without an answer it would take this one for dead.
      socket.end(launch ? 'ok' : 'unknown');
      if (launch) receive(launch);
    });
  });
  /** Whoever gets no answer looks for the owner again, and may become it. */
  const letGo = () => {
    server.close();
    for (const socket of unread) socket.destroy();
  };
  return new Promise((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      if (error.code === 'EADDRINUSE') resolve(undefined);
      else reject(error);
    });
    server.listen(path, () => resolve(letGo)).unref();
  });
}

function readLaunch(text: string): Launch | undefined {
  try {
    const { argv, session } = JSON.parse(text) as Launch;
    const words = [...argv, ...Object.values(session)];
    return words.every((word) => typeof word === 'string') ? { argv, session } : undefined;
  } catch {
    return undefined;
  }
}

/** False when nobody lives there any more. An owner too busy to answer is still one: it reads the line later. */
function handOver(path: string, launch: Launch): Promise<boolean> {
  return new Promise((resolve) => {
    let taken = false;
    const socket = connect(path, () => {
      socket.write(`${JSON.stringify(launch)}\n`);
      socket.setTimeout(ANSWER_MS, () => {
        taken = true;
        socket.destroy();
      });
    });
    socket.on('data', () => (taken = true));
    socket.on('error', () => {});
    socket.once('close', () => resolve(taken));
  });
}

/**
 * Makes this process the one instance on the folder: it hears of later launches until it calls what it got here.
 * Undefined: another instance runs and now has this launch.
 */
export async function acquireInstance(
  userDataDir: string,
  launch: Launch,
  receive: (launch: Launch) => void,
): Promise<Off | undefined> {
  const path = await socketPath(userDataDir);
  const guard = `${path}.guard`;
  for (;;) {
    const letGo = await listen(path, receive);
    if (letGo) return letGo;
    if (await handOver(path, launch)) return undefined;
    // Its owner died. Of all who notice, one may clear the socket away, and only after asking once more.
    try {
      await mkdir(guard);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
      const made = await stat(guard).catch(() => undefined);
      // Also one from the future, as of before the clock was set.
      if (made && Math.abs(Date.now() - made.mtimeMs) > GUARD_EXPIRES_MS) await rmdir(guard).catch(() => {});
      await sleep(20);
      continue;
    }
    try {
      if (await handOver(path, launch)) return undefined;
      await unlink(path).catch(() => {});
      const free = await listen(path, receive);
      if (free) return free;
    } finally {
      await rmdir(guard).catch(() => {});
    }
  }
}
