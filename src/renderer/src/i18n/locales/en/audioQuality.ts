/**
 * Words the result of a sound check on a take. Findings are phrased as hints, and truncated covers
 * two cases: an incomplete check and an incomplete list.
 */
export default {
  advisory: 'These are hints: pauses and changes in level may be intended. The take is not changed.',
  check: 'Check sound',
  clear: 'No problems found',
  clipping: 'Possible distortion',
  empty: 'No sound',
  failed: 'The sound could not be checked.',
  invalid: 'Damaged audio data',
  loud: 'Very loud',
  quiet: 'Very quiet',
  silence: 'Possible silence',
  truncated: 'Only a part was checked, or not every finding is listed.',
} as const;
