export default {
  asr_cta: 'Asr cta',
  asr_hint: 'Asr hint',
  asr_title: 'Asr title',
  dismiss_title: 'Dismiss title',
  done_hint: 'Done hint',
  done_title: 'Done title',
  timing_review_one: 'Timing review {{count}}',
  timing_review_other: 'Timing review {{count}}',
  translate_cta: 'Translate cta',
  translate_hint: 'Translate hint',
  translate_title: 'Translate title',
} as const;
