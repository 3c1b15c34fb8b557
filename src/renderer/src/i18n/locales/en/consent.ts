export default {
  body: 'Body',
  dismiss: 'Dismiss',
  learn_more: 'Learn more',
  no: 'No',
  setup_note: 'Setup note',
  title: 'Title',
  yes: 'Yes',
} as const;
