export default {
  import: 'Import text',
  import_failed: 'This file cannot be read. Choose a text document without a password, smaller than 16 MB.',
  paste_options: 'Paste options',
  replace: 'Replace script with clipboard',
  undo: 'Undo replace',
} as const;
