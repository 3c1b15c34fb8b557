/**
 * Three failure notices for speech tools, which pass the cause on as `message`.
 */
export default {
  fit_failed: 'The speech fit could not be worked out: {{message}}',
  parse_failed: 'The direction could not be read: {{message}}',
  probe_failed: 'The file could not be checked: {{message}}',
} as const;
