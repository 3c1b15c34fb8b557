import { spawn, type ChildProcess } from 'node:child_process';
import type { Socket } from 'node:net';
import { taskkill } from './process-tree.ts';

/**
 * Each line has the groups that run now. Those of the last one are ended with the input, which ends with this process,
 * however that came about.
 */
const WATCHER = 'while read -r now; do left=$now; done; for one in $left; do kill -s KILL -- "-$one"; done';

const groups = new Set<number>();
/** One for all programs: to start another process takes longer the more memory this one has. */
let watcher: ChildProcess | undefined;

function startWatcher(): ChildProcess {
  const started = spawn('sh', ['-c', WATCHER], { stdio: ['pipe', 'ignore', 'ignore'], detached: true });
  const gone = () => (watcher = undefined);
  // Without it the programs work all the same.
  started.on('error', gone).on('exit', gone);
  started.stdin.on('error', () => {});
  started.unref();
  (started.stdin as Socket).unref();
  return started;
}

const tellWatcher = () => (watcher ??= startWatcher()).stdin?.write(`${[...groups].join(' ')}\n`);

/** Windows has no groups that one watcher could end. */
function watchOnWindows(pid: number): () => void {
  const watch = ['/d', '/c', `set /p _= & ${taskkill(pid).join(' ')}`];
  const own = spawn('cmd.exe', watch, { stdio: ['pipe', 'ignore', 'ignore'], detached: true, windowsHide: true });
  own.on('error', () => {});
  own.unref();
  return () => void own.kill('SIGKILL');
}

/**
 * A program with a group of its own would go on for nobody when this process dies, and beside the next one. The function
 * that is given back ends the watch; call it once the program has ended.
 */
export function endWithParent({ pid }: ChildProcess): () => void {
  if (pid === undefined) return () => {};
  if (process.platform === 'win32') return watchOnWindows(pid);
  groups.add(pid);
  tellWatcher();
  return () => {
    if (groups.delete(pid)) tellWatcher();
  };
}
