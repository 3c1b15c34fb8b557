export default {
  insert: 'Insert',
  mergeNext: 'Merge next',
  mergePrevious: 'Merge previous',
  more: 'More',
  overlap: 'Overlap',
  redo: 'Redo',
  split: 'Split',
  timeline: 'Timeline',
  undo: 'Undo',
} as const;
