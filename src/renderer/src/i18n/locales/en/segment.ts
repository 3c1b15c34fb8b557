/**
 * Words the line editor of a dub: search and replace, warnings about time and the state of the
 * translation. The plan texts warn ahead from an estimate, while fit_overflows reports an end that
 * was already cut off. Nothing is worked out here: for an est of 6 and an avail of 4, the caller
 * also passes 2 as seconds. replace_done has two forms picked by count, _one for 1 and _other for
 * 0 or 5.
 */
export default {
  find_count: '{{current}} of {{total}}',
  find_next: 'Next match',
  find_none: 'No matches',
  find_prev: 'Previous match',
  fit_overflows: '+{{seconds}}s',
  fit_overflows_title:
    'The translation was {{seconds}} s too long for this line, and its end was cut off. Shorten the text, or set Timing to Stretch video.',
  plan_apply: 'Use shorter version',
  plan_apply_title: 'Replace the line with “{{text}}”',
  plan_impossible: 'Too long by {{seconds}} s',
  plan_impossible_title:
    'Speaking this takes about {{est}} s, and the line has {{avail}} s. About {{seconds}} s will be cut off. Shorten the text first.',
  plan_tight: 'Barely fits',
  plan_tight_title:
    'Speaking this takes about {{est}} s, and the line has {{avail}} s. Smart fit can make it fit, but you will hear it. A shorter text sounds better.',
  replace: 'Replace',
  replace_all: 'Replace all',
  replace_done_one: '{{count}} match replaced',
  replace_done_other: '{{count}} matches replaced',
  replace_placeholder: 'Replace with…',
  replace_toggle: 'Find and replace',
  search_placeholder: 'Search lines…',
  to_check: 'To check',
  translate_degraded_title: 'Translated, but not polished: {{reason}}',
  translate_error_title: 'This line could not be translated: {{error}}',
  untranslated: 'Not translated',
  untranslated_title: 'The dub would speak this line in the language of the original.',
} as const;
