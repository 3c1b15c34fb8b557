export default {
  name: 'Name',
  not_found_body: 'Not found body',
  not_found_title: 'Not found title',
  switch_to_dark: 'Switch to dark',
  switch_to_light: 'Switch to light',
  toast_flush_failed: 'Toast flush failed {{message}}',
  toast_flushed: 'Toast flushed {{ram}} {{vram}} {{unloaded}}',
  toast_model_unloaded: 'Toast model unloaded',
  toast_project_saved: 'Toast project saved',
  version: 'Version {{version}}',
  version_dev: 'Version dev',
} as const;
