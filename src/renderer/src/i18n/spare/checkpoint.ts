/**
 * Counts lines that overrun their time, worded so that no plural forms are needed.
 */
export default {
  timing_review: 'Lines that are too long for their time: {{count}}',
} as const;
