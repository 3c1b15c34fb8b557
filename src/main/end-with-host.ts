import { spawn, type ChildProcess } from 'node:child_process';
import { taskkill } from '#main/process-tree.ts';

/** Reads until its input ends, which it does with the host, however that came about. */
const WATCHER =
  process.platform === 'win32'
    ? (pid: number) => ['cmd.exe', '/d', '/c', `set /p _= & ${taskkill(pid).join(' ')}`]
    : (pid: number) => ['sh', '-c', 'read _; kill -s KILL -- "-$1"', 'sh', String(pid)];

/**
 * A long download would go on for nobody, and beside the next installation. The function that is given back ends the
 * watch; call it once the program has ended.
 */
export function endWithHost({ pid }: ChildProcess): () => void {
  if (pid === undefined) return () => {};
  const [command, ...args] = WATCHER(pid);
  const watcher = spawn(command!, args, { stdio: ['pipe', 'ignore', 'ignore'], detached: true, windowsHide: true });
  // Without it the installation works all the same.
  watcher.on('error', () => {});
  watcher.unref();
  return () => void watcher.kill('SIGKILL');
}
