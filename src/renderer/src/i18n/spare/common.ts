export default {
  cancelOp: 'Cancel {{operation}}',
  close_window: 'Close window',
  dismissStatus: 'Dismiss',
  languages_count: 'Languages: {{count}}',
  maximize_restore_window: 'Maximise or restore window',
  minimize_window: 'Minimise window',
  not_set: 'Not set',
  play: 'Play',
  reload: 'Reload',
  remove: 'Remove',
  tauri: 'Tauri',
} as const;
