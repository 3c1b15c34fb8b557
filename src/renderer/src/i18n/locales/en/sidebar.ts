export default {
  lock_identity: 'Lock identity',
  rename: 'Rename',
  rename_save: 'Rename save',
  save_new_project: 'Save new project',
  save_project: 'Save project',
} as const;
