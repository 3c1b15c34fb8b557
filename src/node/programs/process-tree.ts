import { execFile } from 'node:child_process';

const TASKKILL_MS = 5000;

/** For a program that is to be ended with all that it has started. Windows knows no groups of processes. */
export const OWN_GROUP = { detached: process.platform !== 'win32', windowsHide: true };

/** Windows knows no other way to end a program without windows than by force. */
export const taskkill = (pid: number): [string, ...string[]] => ['taskkill', '/pid', String(pid), '/T', '/F'];

/** Sends the signal to a program with a group of its own, and to all in there. Their end must still be waited for. */
export async function signalTree(pid: number, signal: 'SIGTERM' | 'SIGKILL'): Promise<void> {
  if (process.platform === 'win32') {
    const [command, ...args] = taskkill(pid);
    await new Promise<void>((done) => {
      execFile(command, args, { windowsHide: true, timeout: TASKKILL_MS }, () => done());
    });
    return;
  }
  try {
    process.kill(-pid, signal);
  } catch {
    // It ended by itself meanwhile.
  }
}
