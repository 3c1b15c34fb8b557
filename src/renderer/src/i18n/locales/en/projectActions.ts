export default {
  open: 'Open {{name}}',
  save_copy: 'Save copy',
} as const;
