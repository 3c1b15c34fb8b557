export default {
  lock_failed: 'Lock failed',
  locked: 'Locked',
} as const;
