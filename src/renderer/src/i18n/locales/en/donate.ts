export default {
  choose_method: 'Choose method',
  choose_method_amount: 'Choose method amount {{amount}}',
  custom: 'Custom',
  footer: 'Footer',
  goal: {
    aria: 'Aria {{raised}} {{goal}}',
    met: 'Met {{raised}}',
    of: 'Of',
    per_month: 'Per month',
    social_proof_one: 'Social proof {{count}}',
    social_proof_other: 'Social proof {{count}}',
    title: 'Title',
  },
  hero_title: 'Hero title',
  postcard: {
    lead_first_clone: 'Lead first clone',
  },
  suggested_title: 'Suggested title',
  title: 'Title',
} as const;
