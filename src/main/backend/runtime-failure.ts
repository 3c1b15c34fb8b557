import { RuntimeLaunchRefusedError } from './launch-refusal.ts';
import { spawnFailureMessage } from './messages.ts';
import { readSmartAppControl } from './smart-app-control.ts';

/** A program of the runtime that could not be started is told in the same words wherever that comes out. */
export async function runtimeFailureMessage(error: unknown): Promise<string> {
  const { syscall, path } = (error ?? {}) as NodeJS.ErrnoException;
  const refused = error instanceof RuntimeLaunchRefusedError;
  if (refused || (syscall?.startsWith('spawn') && path)) {
    const cause = (refused ? error.cause : error) as NodeJS.ErrnoException;
    const smartAppControl = await readSmartAppControl();
    return spawnFailureMessage(refused ? error.program : path!, cause, { runtimeOwned: true, smartAppControl });
  }
  return error instanceof Error ? error.message : String(error);
}
