/**
 * Texts for offering an update; both install labels announce the restart, so it surprises nobody.
 */
export default {
  install: 'Install and restart',
  install_hint: 'Downloads the update and restarts Ondrelle with it',
  toast_available: 'Ondrelle {{version}} is available',
  toast_install: 'Install and restart',
  toast_whats_new: 'What’s new',
} as const;
