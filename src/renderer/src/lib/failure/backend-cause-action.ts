import type { FailureCause } from '#shared/utils/install-failure.ts';

export type BackendCauseAction = 'retry' | 'choose_folder' | 'copy_diagnostics';

/** The step that helps first; for every other cause it is trying again. */
const BACKEND_CAUSE_ACTION: Partial<Record<FailureCause, BackendCauseAction>> = {
  noexec: 'choose_folder',
  missing_env: 'choose_folder',
  permission: 'choose_folder',
  synced_folder: 'choose_folder',
  illegal_instruction: 'copy_diagnostics',
  native_crash: 'copy_diagnostics',
};

/** A source checkout keeps its environment in its own folder: there is no other to choose. */
export function backendCauseAction(
  cause: FailureCause | null | undefined,
  managedRuntime: boolean,
): BackendCauseAction {
  const action = (cause && BACKEND_CAUSE_ACTION[cause]) ?? 'retry';
  return action === 'choose_folder' && !managedRuntime ? 'retry' : action;
}
