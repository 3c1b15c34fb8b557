/**
 * Labels for the page where a voice workflow is put together.
 */
export default {
  copy: 'copy',
  heading: 'Design a voice workflow',
  name: 'Name',
  select_step: 'Choose a step to edit it.',
  templates: 'Templates',
} as const;
