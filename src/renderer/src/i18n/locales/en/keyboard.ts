/**
 * Labels the keyboard shortcut list. In footer, <1> is a numbered tag that marks the question mark
 * for its own styling; the number and the closing tag must survive any rewording.
 */
export default {
  footer: 'Press <1>?</1> at any time to see this list.',
  nav: 'Navigation',
  nav_cheatsheet: 'Show keyboard shortcuts',
  nav_closeModal: 'Close dialog or cancel',
  seg_merge: 'Merge with the next line',
  seg_merge_prev: 'Merge with the previous line',
  seg_redo: 'Redo',
  seg_split: 'Split line at the cursor',
  seg_undo: 'Undo',
  title: 'Keyboard shortcuts',
} as const;
