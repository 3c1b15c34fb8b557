/**
 * Why the host leaves the backend's data and programs as they are. The words are also the messages of these failures, so
 * that logs and whoever calls the bridge can tell them apart.
 */
export type Refusal =
  | 'authorization_expired'
  | 'backend_not_managed'
  | 'backend_verification_failed'
  | 'data_not_away'
  | 'identity_unavailable'
  | 'insufficient_space'
  | 'invalid_authorization'
  | 'invalid_source'
  | 'library_away'
  | 'local_only'
  | 'maintenance_busy'
  | 'nested_path'
  | 'no_cleanup_targets'
  | 'pinned_by_environment'
  | 'python_confirmation_expired'
  | 'python_repair_changed'
  | 'python_repair_expired'
  | 'python_runtime_not_validated'
  | 'python_selection_expired'
  | 'reset_folders_changed'
  | 'rollback_incomplete'
  | 'runtime_location_denied'
  | 'runtime_location_occupied'
  | 'runtime_location_unavailable'
  | 'runtime_region_unavailable'
  | 'source_changed'
  | 'target_away'
  | 'target_changed'
  | 'target_is_library'
  | 'target_not_empty'
  | 'unsafe_uninstall_target'
  | 'verification_failed';

/** The same for what stands in the way until somebody does something about it. */
export type RefusedPath = 'unsafe_path' | 'unsupported_entry';

/** Failures of the host that the page tells in its own language, with the values of their texts. */
export type Reason =
  | { kind: Refusal }
  | { kind: RefusedPath; path: string }
  | {
      kind:
        | 'agent_busy'
        | 'agent_incomplete'
        | 'agent_limit'
        | 'agent_model'
        | 'agent_sign_in'
        | 'backend_silent'
        | 'connection_lost'
        | 'dictation_unavailable'
        | 'folder_closed'
        | 'no_dialogs'
        | 'no_x_server'
        | 'python_undiscovered'
        | 'unavailable'
        | 'unusable_answer'
        | 'watch_start'
        | 'watch_upload'
        | 'wrong_tool';
    }
  | { kind: 'agent_ended'; code: string }
  | { kind: 'file_gone' | 'no_opener'; path: string }
  | { kind: 'shortcut_impossible' | 'shortcut_taken'; shortcut: string };
