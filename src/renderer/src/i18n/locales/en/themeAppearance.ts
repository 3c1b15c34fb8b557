/**
 * Names the choices of appearance; the key default is shown as Studio.
 */
export default {
  dark: 'Dark',
  default: 'Studio',
  glass: 'Translucent panels',
  light: 'Light',
  system: 'System',
} as const;
