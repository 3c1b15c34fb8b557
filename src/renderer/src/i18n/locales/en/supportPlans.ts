/**
 * Gives the one word that marks something as disabled here.
 */
export default {
  disabled: 'Disabled',
} as const;
