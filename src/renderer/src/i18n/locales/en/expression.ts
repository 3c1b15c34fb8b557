export default {
  direction_help: 'Direction help {{engine}}',
  direction_label: 'Direction label',
  direction_ph: 'Direction ph',
  guide: 'Guide',
  tags_hint: 'Tags hint {{example}}',
  tags_unsupported: 'Tags unsupported {{engine}}',
  tip: 'Tip',
  unsupported: 'Unsupported {{engine}}',
} as const;
