/**
 * Gives the single label for projects in cloud sync.
 */
export default {
  projects: 'Projects',
} as const;
