/**
 * Sums up the conditions of one model, and sends the reader to the full text.
 */
export default {
  pockettts_conditions_desc:
    'The conditions forbid harmful, deceptive and unlawful use, and any voice whose owner has not agreed. Read them in full before you go on.',
} as const;
