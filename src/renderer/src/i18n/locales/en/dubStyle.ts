export default {
  help: 'Help',
  label: 'Label',
} as const;
