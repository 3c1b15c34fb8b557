/**
 * Texts for the project list. Lines and voices have two forms, picked by `count`: “1 line”, but “3
 * lines”.
 */
export default {
  empty_hint: 'Nothing here yet. Start a dub, design a voice or generate speech.',
  story_lines: '{{count}} line',
  story_lines_plural: '{{count}} lines',
  story_voices: '{{count}} voice',
  story_voices_plural: '{{count}} voices',
  untitled_story: 'Untitled story',
} as const;
