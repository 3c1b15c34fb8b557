export default {
  engine_cannot_design: 'Engine cannot design {{engine}}',
  engine_cannot_reuse_sample: 'Engine cannot reuse sample {{engine}}',
  saved_empty: 'Saved empty',
  takes_show: 'Takes show',
  title: 'Title',
} as const;
