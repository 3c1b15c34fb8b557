/**
 * Labels the window controls and a few general actions; the number in languages_count is fixed
 * text, with no placeholder to fill.
 */
export default {
  cancelOp: 'Cancel what is running',
  close_window: 'Close window',
  dismissStatus: 'Dismiss message',
  languages_count: '646 languages',
  maximize_restore_window: 'Maximise or restore window',
  minimize_window: 'Minimise window',
  not_set: 'Not set',
  play: 'Play',
  reload: 'Reload interface',
  remove: 'Remove {{term}}',
  tauri: 'Tauri',
} as const;
