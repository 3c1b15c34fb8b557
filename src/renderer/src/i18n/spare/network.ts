/**
 * A short word that confirms a copy was made.
 */
export default {
  copied: 'Copied',
} as const;
