/**
 * Labels the log view, with separate empty texts for backend and interface.
 */
export default {
  all_clear: '✅ All clear. No problems found.',
  copy_visible: 'Copy what is shown',
  empty_backend: 'No entries. Messages of the backend appear here.',
  empty_frontend: 'No entries. Messages of the interface appear here.',
  title: 'Logs',
} as const;
