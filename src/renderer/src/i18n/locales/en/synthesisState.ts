export default {
  compiling: 'Compiling',
  importing: 'Importing',
  loading: 'Loading',
  loading_asr: 'Loading asr',
  loading_weights: 'Loading weights',
  preparing: 'Preparing',
  receiving: 'Receiving',
} as const;
