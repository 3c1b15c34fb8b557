/**
 * Holds the English text for the app name, theme switch, version label and general toasts.
 * toast_model_unloaded starts with a dot because it reads as the tail of a longer message, not as
 * one by itself.
 */
export default {
  name: 'Ondrelle',
  not_found_body: 'Ondrelle has no page at this address.',
  not_found_title: 'Page not found',
  switch_to_dark: 'Switch to dark',
  switch_to_light: 'Switch to light',
  toast_flush_failed: 'Could not free memory: {{message}}',
  toast_flushed: 'Memory freed. In use now: RAM {{ram}}G · VRAM {{vram}}G {{unloaded}}',
  toast_model_unloaded: '· model unloaded',
  toast_project_saved: 'Project saved',
  version: 'v{{version}}',
  version_dev: 'v{{version}} (development)',
} as const;
