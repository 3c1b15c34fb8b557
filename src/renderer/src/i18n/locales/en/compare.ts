export default {
  compare_btn: 'Compare btn',
  generating_voice_a: 'Generating voice a',
  generating_voice_b: 'Generating voice b',
  no_audio: 'No audio',
  preset_suffix: 'Preset suffix',
  select_voice: 'Select voice',
  test_phrase: 'Test phrase',
  test_phrase_placeholder: 'Test phrase placeholder',
  title: 'Title',
  voice_a: 'Voice a',
  voice_b: 'Voice b',
} as const;
