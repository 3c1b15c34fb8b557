export default {
  advisory: 'Advisory',
  check: 'Check',
  clear: 'Clear',
  clipping: 'Clipping',
  empty: 'Empty',
  failed: 'Failed',
  invalid: 'Invalid',
  loud: 'Loud',
  quiet: 'Quiet',
  silence: 'Silence',
  truncated: 'Truncated',
} as const;
