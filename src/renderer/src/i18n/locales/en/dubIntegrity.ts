export default {
  backgroundUnavailable: 'Background unavailable',
  missingSpeech: 'Missing speech',
  sourceChanged: 'Source changed',
  timingOverflow: 'Timing overflow',
} as const;
