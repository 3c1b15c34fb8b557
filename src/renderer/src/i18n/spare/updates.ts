/**
 * Puts the “v” before the number itself, so `version` comes without one.
 */
export default {
  whats_new_in: 'What’s new in v{{version}}',
} as const;
