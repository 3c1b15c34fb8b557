/**
 * Names for the main navigation and its entry for calls.
 */
export default {
  calls: 'Calls',
  primary: 'Main navigation',
} as const;
