/**
 * Holds the tagline and the version line, where 1.2 reads v1.2.
 */
export default {
  coming_soon: 'Coming soon',
  tagline: 'Voice cloning on your own computer. What you make stays there.',
  version_dev: 'v{{version}} · Development',
} as const;
