/**
 * Labels a side-by-side test in which two voices speak the same sentence. preset_suffix carries
 * its own brackets, so it can follow a voice name directly.
 */
export default {
  compare_btn: 'Compare',
  generating_voice_a: 'Generating voice A…',
  generating_voice_b: 'Generating voice B…',
  no_audio: 'Not generated yet',
  preset_suffix: '(ready-made)',
  select_voice: 'Choose a voice',
  test_phrase: 'Test sentence',
  test_phrase_placeholder: 'Type a sentence for both voices',
  title: 'Compare voices (A/B)',
  voice_a: 'Voice A',
  voice_b: 'Voice B',
} as const;
