export default {
  mode_hold: 'Mode hold',
  mode_label: 'Mode label',
  mode_sub: 'Mode sub',
  mode_toggle: 'Mode toggle',
  prompt_label: 'Prompt label',
  prompt_sub: 'Prompt sub',
} as const;
