export default {
  import: 'Import',
  import_failed: 'Import failed',
  paste_options: 'Paste options',
  replace: 'Replace',
  undo: 'Undo',
} as const;
