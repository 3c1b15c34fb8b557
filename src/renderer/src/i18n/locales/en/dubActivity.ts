/**
 * Reports how far a dub has got; 3 and 12 give "3 of 12 lines".
 */
export default {
  cancelled: 'Cancelled',
  fitting: 'Fitting lines to their time…',
  output: 'Translations',
  progress: '{{done}} of {{total}} lines',
  waiting: 'Nothing yet',
} as const;
