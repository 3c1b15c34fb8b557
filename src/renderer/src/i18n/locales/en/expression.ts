/**
 * Explains which engines follow a described delivery, which mix emotions by degree and which have
 * no control for emotion. Engine names are placeholders, so the lists can grow without new text.
 * tags_unsupported warns that unsupported tags would be spoken as words.
 */
export default {
  directed_engines: 'Engines that follow a description: {{engines}}.',
  direction_help: 'The engine {{engine}} follows this for the whole take.',
  direction_label: 'How to say it',
  direction_ph: 'Tense at first, then excited',
  graded_engines: 'Engines that mix emotions by degree: {{engines}}.',
  guide: 'Guide to expressive speech',
  tags_hint: 'For a reaction in the middle of a line, such as {{example}}, use Insert above the script.',
  tags_unsupported: 'The engine {{engine}} would read the grey tags aloud as words.',
  tip: 'Want more feeling? Set the delivery with Emotion below, and add a laugh or a sigh with Insert above the script.',
  unsupported: 'The engine {{engine}} has no control for emotion.',
} as const;
