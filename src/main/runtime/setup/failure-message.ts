import { spawnFailureMessage } from '#main/backend/messages.ts';
import { readSmartAppControl } from '#main/backend/smart-app-control.ts';
import { RuntimeLaunchRefusedError } from '#main/runtime/install/launch-refusal.ts';
import type { SetupFacts } from '#main/backend/setup-facts.ts';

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

const ISSUES: Readonly<Record<string, SetupFacts['setupIssue']>> = {
  ENOSPC: 'space',
  MISSING_SYSTEM_LIBRARY: 'missing_system_library',
  OUTDATED_SYSTEM_LIBRARY: 'outdated_system_library',
  RUNTIME_FILES_LOCKED: 'files_locked',
  EACCES: 'access',
  EPERM: 'access',
  EROFS: 'access',
};

/** The failures that have a remedy of their own on the set-up screen. */
export function setupIssueOf(error: unknown): SetupFacts['setupIssue'] {
  if (error instanceof RuntimeLaunchRefusedError) return undefined;
  const { code } = (error ?? {}) as NodeJS.ErrnoException;
  return typeof code === 'string' ? ISSUES[code] : undefined;
}
