export default {
  footer: 'Footer',
  nav: 'Nav',
  nav_cheatsheet: 'Nav cheatsheet',
  nav_closeModal: 'Nav close modal',
  seg_merge: 'Seg merge',
  seg_merge_prev: 'Seg merge prev',
  seg_redo: 'Seg redo',
  seg_split: 'Seg split',
  seg_undo: 'Seg undo',
  segmentEditor: 'Segment editor',
  title: 'Title',
} as const;
