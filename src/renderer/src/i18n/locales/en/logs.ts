export default {
  all_clear: '✅ All clear. No problems found.',
  copy_visible: 'Copy what is shown',
  empty_backend: 'No entries. What the backend notes appears here.',
  empty_frontend: 'No entries. What the interface notes appears here.',
  frontend_buffer: 'The latest 500 entries, kept in memory only',
  title: 'Logs',
} as const;
