/**
 * Reports whether a voice could be locked to one constant sound.
 */
export default {
  lock_failed: 'The voice could not be locked. Try again.',
  locked: 'Voice locked. It will sound the same in every take.',
} as const;
