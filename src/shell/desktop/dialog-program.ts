import type { ChildProcess } from 'node:child_process';
import { run } from '#node/programs/run.ts';
import { KnownFailure } from '#shared/utils/known-failure.ts';
import { lateModule } from '../late-modules.ts';

/** On the X server. */
export const dialogOwner = lateModule(() => import('./dialog-owner.ts'));

/** Whom a dialog belongs to. */
export interface Asker {
  /** Their window on the X server. */
  window?: number | undefined;
  /** They have gone, and the dialog goes with them. */
  gone?: AbortSignal | undefined;
}

/** The dialog can be answered without it too. */
const keepInFrontOf =
  (owner: number) =>
  ({ pid }: ChildProcess) => {
    if (pid)
      dialogOwner()
        .then(({ keepInFront }) => keepInFront(pid, owner))
        .catch(() => {});
  };

/** The first of these programs that is there asks the user, in front of the asker's window. */
export async function showDialog(
  { window, gone }: Asker,
  zenity: readonly string[],
  kdialog: readonly string[],
): Promise<{ program: 'zenity' | 'kdialog'; accepted: boolean; output: string }> {
  // Zenity refuses a text with any letter that the system's language doesn't have, such as where that was never installed.
  const env = { ...process.env, CHARSET: 'UTF-8' };
  const programs = [['zenity', [...zenity, '--modal']] as const, ['kdialog', kdialog] as const];
  for (const [program, args] of programs) {
    const { started, code, output } = await run(program, args, {
      env,
      signal: gone,
      onSpawn: window ? keepInFrontOf(window) : undefined,
    });
    if (started || gone?.aborted) return { program, accepted: code === 0, output: output.replace(/\n$/, '') };
  }
  throw new KnownFailure('No program for dialogs was found. Install one (on Debian: apt-get install zenity).', {
    kind: 'no_dialogs',
  });
}
