import { execFile } from 'node:child_process';

const TASKKILL_MS = 5000;

/** Windows knows no groups of processes, and no other way to end a program without windows than by force. */
export const taskkill = (pid: number): [string, ...string[]] => ['taskkill', '/pid', String(pid), '/T', '/F'];

/**
 * Sends the signal to a program that was started `detached`, and to all that it has started. Their end must still be
 * waited for.
 */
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
