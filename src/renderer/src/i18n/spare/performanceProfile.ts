/**
 * Explains the strongest profile, and promises that it starts no download.
 */
export default {
  maxHint: 'Uses the most powerful installed models that suit this computer. Nothing is downloaded by itself.',
} as const;
