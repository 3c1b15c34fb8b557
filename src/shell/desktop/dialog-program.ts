import { spawn } from 'node:child_process';
import { finish, type Finished } from './run.ts';

/** The program's input ends with the host, however that came about, and then nobody waits for the dialog's answer. */
const WITH_HOST = 'exec 3<&0; (read _ <&3; kill $$) >/dev/null 2>&1 & exec "$@" 3<&-';
const NOT_FOUND = 127;

function runWithHost(program: string, args: readonly string[], owner: number | undefined): Promise<Finished> {
  const child = spawn('sh', ['-c', WITH_HOST, 'sh', program, ...args], { stdio: 'pipe' });
  const finished = finish(child);
  const { pid } = child;
  if (pid && owner) {
    // The dialog can be answered without it too.
    import('./dialog-owner.ts').then(({ keepInFront }) => keepInFront(pid, owner)).catch(() => {});
  }
  return finished;
}

/** The first of these programs that is there asks the user, in front of the owner's window. */
export async function showDialog(
  owner: number | undefined,
  zenity: readonly string[],
  kdialog: readonly string[],
): Promise<{ accepted: boolean; output: string }> {
  const programs = [['zenity', [...zenity, '--modal']] as const, ['kdialog', kdialog] as const];
  for (const [program, args] of programs) {
    const { code, output } = await runWithHost(program, args, owner);
    if (code !== undefined && code !== NOT_FOUND) return { accepted: code === 0, output: output.replace(/\n$/, '') };
  }
  throw new Error('No program for dialogs was found. Install one (on Debian: apt-get install zenity).');
}
