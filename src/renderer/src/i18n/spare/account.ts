/**
 * Words the use of cloud storage; used and limit must arrive with their units.
 */
export default {
  storage: 'Cloud storage',
  storage_used: '{{used}} of {{limit}} used',
} as const;
