/**
 * Marks directory entries as examples, so that nobody takes them for partners.
 */
export default {
  example: 'Example',
  notice: 'These are only examples. They are neither sponsors nor connected tools.',
} as const;
