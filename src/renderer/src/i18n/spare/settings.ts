/**
 * Two notices for failed changes, both of which suggest another try.
 */
export default {
  mcp_delete_failed: 'This voice choice could not be removed. Try again.',
  mcp_save_failed: 'It could not be saved. Try again.',
} as const;
