export default {
  label: 'Label',
} as const;
