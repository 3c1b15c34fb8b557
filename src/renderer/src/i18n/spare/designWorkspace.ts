/**
 * One fixed notice for a failed save, which gives no cause.
 */
export default {
  save_failed: 'The voice could not be saved.',
} as const;
