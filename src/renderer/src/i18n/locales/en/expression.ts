export default {
  direction_help: '{{engine}} follows this for the whole take.',
  direction_label: 'How to say it',
  direction_ph: 'Tense at first, then excited',
  guide: 'Guide to expressive speech',
  tags_hint: 'For a reaction in the middle of a line, such as {{example}}, use Insert above the script.',
  tags_unsupported: '{{engine}} would read the grey tags aloud as words.',
  tip: 'Want more feeling? Set the delivery with Emotion below, and add a laugh or a sigh with Insert above the script.',
  unsupported:
    '{{engine}} has no control for emotion. IndexTTS2 mixes emotions by degree; CosyVoice 3 and VoxCPM2 follow a description.',
} as const;
