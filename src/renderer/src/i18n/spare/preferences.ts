export default {
  open: 'Open',
  title: 'Settings',
} as const;
