export default {
  cancelled: 'Cancelled',
  fitting: 'Fitting',
  output: 'Output',
  progress: 'Progress {{done}} {{total}}',
  waiting: 'Waiting',
} as const;
