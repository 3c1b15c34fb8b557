/**
 * Covers designing a voice and returning to earlier work. The two engine messages differ in cause:
 * one engine needs a clip and cannot design, the other cannot use clips at all.
 */
export default {
  engine_cannot_design:
    '{{engine}} needs a clip and cannot design voices. Switch to an engine that can, or clone a voice instead.',
  engine_cannot_reuse_sample:
    '{{engine}} cannot use clips, so it cannot speak with this saved voice. Switch to an engine that can.',
  forget: 'Forget this voice',
  resume: 'Go on with your unsaved voice',
  reused: 'The voice and the script are now those of “{{title}}”.',
  saved_empty: 'Voices that you design and save appear here.',
  takes_show: 'Show recent takes',
  title: 'Voice design',
} as const;
