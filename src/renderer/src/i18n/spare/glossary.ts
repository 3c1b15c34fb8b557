/**
 * Glossary texts that keep found terms apart from a person's own, above all where found ones are
 * removed. Counts stand behind a colon, so “Terms: 1” and “Terms: 5” need no plural form.
 */
export default {
  auto_count: 'Found: {{count}}',
  clear_auto_btn: 'Remove found terms',
  clear_auto_confirm: 'Remove all terms that were found? Your own terms stay.',
  clear_auto_title: 'Removes all terms that were found, and keeps your own',
  clear_error: 'The terms could not be removed: {{message}}',
  count: 'Terms: {{count}}',
  empty_save: 'Save the dub as a project to begin a glossary.',
  manual_badge: 'Own',
  needs_project: 'Open a project first: the glossary belongs to it.',
  no_segments: 'There are no lines to look through.',
  pick_target: 'Choose a target language first.',
} as const;
