/**
 * Guides the user through a dub at three stops: transcript, translation and finished dub. A cta
 * names the next step, not the current one, so asr_cta says Translate and translate_cta says
 * Generate. The _one and _other endings are plural forms chosen by count: 1 gives "1 line has no
 * words yet", 3 gives "3 lines have no words yet".
 */
export default {
  asr_cta: 'Translate',
  asr_hint: 'Correct mistakes now: it saves generating lines again later.',
  asr_title: 'The transcript is ready',
  dismiss_title: 'Hide until the next start',
  done_hint:
    'Check the timing and change lines where you like. Then press Regenerate changed lines: only those are spoken again.',
  done_title: 'The dub is ready',
  timing_review_one: '{{count}} line is too long for its time. Check it.',
  timing_review_other: '{{count}} lines are too long for their time. Check them.',
  translate_cta: 'Generate',
  translate_hint: 'Read it through and edit lines where you like. Lines that are too long will be spoken faster.',
  translate_title: 'The translation is ready',
  untranslated_one: '{{count}} line is not translated yet',
  untranslated_other: '{{count}} lines are not translated yet',
  wordless_hint: 'Nothing was recognised there. Write the words into the lines, or import subtitles.',
  wordless_one: '{{count}} line has no words yet',
  wordless_other: '{{count}} lines have no words yet',
} as const;
