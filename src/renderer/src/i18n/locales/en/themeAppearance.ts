export default {
  dark: 'Dark',
  default: 'Default',
  glass: 'Glass',
  light: 'Light',
  system: 'System',
} as const;
