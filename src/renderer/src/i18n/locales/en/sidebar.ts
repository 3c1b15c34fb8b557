/**
 * Labels saving, renaming and locking; save_project reads as the name of a field, not as an
 * action.
 */
export default {
  lock_identity: 'Lock voice',
  rename: 'Rename',
  rename_save: 'Rename',
  save_new_project: 'Save as new project',
  changed_since_saved: 'Changed since it was saved',
  save_project: 'Project name',
} as const;
