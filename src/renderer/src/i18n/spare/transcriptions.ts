/**
 * Ages and counts of entries; short units such as “1 h ago” need no plural.
 */
export default {
  clear: 'Clear',
  entries: 'Entries: {{count}}',
  h_ago: '{{count}} h ago',
  just_now: 'Just now',
  m_ago: '{{count}} min ago',
} as const;
