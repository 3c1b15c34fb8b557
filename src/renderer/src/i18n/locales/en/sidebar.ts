export default {
  lock_identity: 'Lock voice',
  rename: 'Rename',
  rename_save: 'Rename',
  save_new_project: 'Save as new project',
  save_project: 'Project name',
} as const;
