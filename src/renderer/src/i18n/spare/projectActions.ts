/**
 * Asks before a deletion; the quotes are in the text, so `name` comes bare.
 */
export default {
  delete: 'Delete “{{name}}”? This cannot be undone.',
} as const;
