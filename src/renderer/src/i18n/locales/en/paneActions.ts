export default {
  collapse: 'Collapse',
  edit: 'Edit',
  expand: 'Expand',
} as const;
