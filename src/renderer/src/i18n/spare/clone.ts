/**
 * Words the place of a take, empty or just generated.
 */
export default {
  generating_done_status: 'Generated',
  output_empty: 'No take yet',
} as const;
