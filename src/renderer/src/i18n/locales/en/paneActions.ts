/**
 * Names the actions of a pane: folding it, unfolding it and editing its voice.
 */
export default {
  collapse: 'Collapse',
  edit: 'Edit voice',
  expand: 'Expand',
} as const;
