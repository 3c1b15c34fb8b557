export default {
  mcp_delete_failed: 'This voice choice could not be removed. Try again.',
} as const;
