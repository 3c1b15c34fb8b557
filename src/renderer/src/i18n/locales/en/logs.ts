export default {
  all_clear: 'All clear. No problems found.',
  copy_visible: 'Copy what is shown',
  empty_backend: 'No entries. Messages of the backend appear here.',
  empty_frontend: 'No entries. Messages of the interface appear here.',
  frontend_buffer: 'The latest 500 entries, kept in memory only',
  title: 'Logs',
} as const;
