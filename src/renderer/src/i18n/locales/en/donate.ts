/**
 * Words the donation page and its monthly goal. In choose_method_amount the first $ is a plain
 * dollar sign, not a template literal: an amount of 10 gives "Continue with $10". Goal texts are
 * nested, so they are reached as goal.title.
 */
export default {
  choose_method: 'Choose how to give',
  choose_method_amount: 'Continue with ${{amount}}',
  custom: 'Other amount',
  footer: 'Every contribution helps speech software that runs on your own computer.',
  goal: {
    aria: '{{raised}} of the monthly goal of {{goal}}',
    met: '🎉 Goal reached: {{raised}}. Thank you!',
    of: '{{raised}} of {{goal}} a month',
    social_proof_one: 'Join {{count}} supporter',
    social_proof_other: 'Join {{count}} supporters',
    title: 'Support the work on Ondrelle',
  },
  hero_title: 'Support the Ondrelle project',
  suggested_title: 'Choose an amount',
  title: 'Support us',
} as const;
