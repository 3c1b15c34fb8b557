/**
 * Texts that ask for support, with `goal` and `postcard` as groups of their own, so their keys
 * have one step more, as in `postcard.title`. `goal.remaining` names no currency: the amount has
 * to bring it along, so “$40” gives “$40 to go”. The four `lead_` texts open the same card on
 * different occasions. “Tenth” and “a month” are plain words there, not placeholders, so they are
 * true only while the card appears at just those moments.
 */
export default {
  back: 'Back to the studio',
  coffee_desc: 'Buy the makers a coffee. You need no account.',
  commercial: 'Commercial licence',
  desc: 'If you like Ondrelle, a gift helps us to go on with it.',
  github_desc: 'Once or every month, directly on GitHub',
  goal: {
    per_month: 'a month',
    remaining: '{{amount}} to go',
  },
  hero_desc:
    'Ondrelle is free, open source and runs on your own computer. If it helps you in your work, consider supporting the people who make it.',
  most_common: 'most common',
  paypal_desc: 'Once or regularly, with PayPal',
  pill: 'Support Ondrelle',
  platforms: 'Ways to give',
  postcard: {
    chip_in: 'Contribute',
    dismiss_aria: 'Dismiss',
    later: 'Maybe later',
    lead_default:
      'It worked. Ondrelle is free and works on your own computer. If it saves you time, a small monthly gift pays for the AI tools that it is made with.',
    lead_first_clone:
      'Your first voice is done. Ondrelle is free and works on your own computer. Your support keeps it that way.',
    lead_sustained:
      'You have worked with Ondrelle for a month. If it has earned its place, consider helping to pay for what comes next.',
    lead_tenth_dub: 'That was your tenth dub. A small monthly gift pays for the AI tools that Ondrelle is made with.',
    opt_out: 'Do not ask again',
    star: 'Star on GitHub',
    title: 'Support the work on Ondrelle',
  },
} as const;
