/**
 * Labels the actions on the lines of a timeline and warns when lines overlap.
 */
export default {
  insert: 'Insert line below',
  mergeNext: 'Merge with next line',
  mergePrevious: 'Merge with previous line',
  more: 'More actions',
  overlap: 'Lines overlap and will play at the same time',
  redo: 'Redo',
  split: 'Split at the cursor',
  timeline: 'Timeline',
  undo: 'Undo',
} as const;
