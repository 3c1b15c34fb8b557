/**
 * Gives the label that marks a voice as built in.
 */
export default {
  label: 'Built-in voice',
} as const;
