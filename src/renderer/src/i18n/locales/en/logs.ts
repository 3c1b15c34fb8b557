export default {
  all_clear: 'All clear',
  copy_visible: 'Copy visible',
  empty_backend: 'Empty backend',
  empty_frontend: 'Empty frontend',
  frontend_buffer: 'Frontend buffer',
  title: 'Title',
} as const;
