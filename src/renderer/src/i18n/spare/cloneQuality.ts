/**
 * Labels the choice of precision for WAV audio.
 */
export default {
  precision: 'WAV precision',
} as const;
