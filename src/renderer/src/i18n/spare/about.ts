/**
 * Keeps the label for the architecture, a single word without placeholders.
 */
export default {
  architecture: 'Architecture',
} as const;
