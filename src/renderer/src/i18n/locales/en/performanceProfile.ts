export default {
  applied: 'Applied {{tier}}',
  auto: 'Auto',
  autoHint: 'Auto hint',
  balanced: 'Balanced',
  fast: 'Fast',
  hint: 'Hint',
  max: 'Max',
  noTarget: 'No target',
  quality: 'Quality',
  requiresEngine: 'Requires engine {{engine}}',
  title: 'Title',
} as const;
