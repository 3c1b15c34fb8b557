export default {
  open: 'Open “{{name}}”? It replaces what you are working on. Save that first if you want to keep it.',
  save_copy: 'Save as copy',
  save_first: 'Save first',
} as const;
