/**
 * Words the ways to get in touch, pairing titles with descriptions and, in places, a button text.
 * People are sorted by need: faults and ideas go to a GitHub issue, a security problem to a
 * private report, licences and partnerships to e-mail. bug_desc promises that folder names and
 * secrets are left out and that nothing is sent before the person presses Send, so the code that
 * fills in the form has to keep to that. bug_title and bug_cta read the same but are separate
 * keys, which a translation may word differently.
 */
export default {
  bug_cta: 'Report a problem',
  bug_desc:
    'Did something crash or behave strangely? The form opens an issue on GitHub, already filled in with facts about your system, graphics card and engine. Your folders’ names and secrets are left out. Nothing is sent before you have read it and press Send.',
  bug_title: 'Report a problem',
  community_desc:
    'The fastest place for help, and a friendly one to show your dubs and voices. Come and see what others make.',
  community_title: 'Help and community',
  email_desc: 'Licences, partnerships and anything private',
  feature_desc:
    'Is there something you miss, wonder about or find awkward? Open an issue on GitHub, where everyone can read along and add to it. Search first: it may have been discussed already.',
  feature_title: 'Suggest something or ask a question',
  follow_desc: 'New versions, new engines and now and then a look at what comes next, without a chat to follow.',
  follow_title: 'Follow us on X',
  hero_desc:
    'Ondrelle is made in the open, and the people who use it shape it. Whatever brings you here, a fault, an idea, a question or something you made, one of these ways fits.',
  hero_title: 'Get in touch',
  other_ways: 'Other ways to reach us',
  security_desc:
    'Have you found a weak point? Do not open a public issue. Report it privately on GitHub, so that it can be mended before others know of it.',
  security_title: 'Report a security problem',
  support_cta: 'See how you can help',
  support_desc:
    'Ondrelle is free and runs on your own computer. If it saves you time, a single gift helps the work go on.',
  support_follow_title: 'Support the project: follow us on X',
  support_title: 'Support the project',
  website_desc: 'More about the project and who makes it',
} as const;
