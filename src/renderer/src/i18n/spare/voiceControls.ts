/**
 * A heading for the voice controls and a label for further options.
 */
export default {
  options: 'More options',
  title: 'Voice controls',
} as const;
