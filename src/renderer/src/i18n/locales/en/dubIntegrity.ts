/**
 * Explains why a dub could not be finished or exported as asked, and pairs the cause with a way
 * out. sourceChanged also says that the earlier dub was kept, so the user knows it still exists.
 */
export default {
  backgroundUnavailable:
    'The original background sound could not be kept. Check the background separation and the timing of the lines, then try again, or export speech only.',
  missingSpeech: 'The speech of a line is missing or damaged. Regenerate that line before you export.',
  sourceChanged:
    'The lines changed while the dub was being made, so the earlier dub was kept. Generate it again to use the new lines.',
  timingOverflow:
    'The speech is longer than its time. Shorten the translation, or set Timing to Lip sync or Stretch video.',
} as const;
