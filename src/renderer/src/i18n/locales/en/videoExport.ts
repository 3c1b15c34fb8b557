/**
 * Words the choice of encoder and highest resolution for an export. Two texts promise that the
 * processor takes over when the graphics card fails, so they depend on that fallback. The
 * resolution is an upper limit: smaller videos are not enlarged.
 */
export default {
  encoder: 'Video encoder',
  encoder_detected: 'Found on the graphics card: {{names}}. If an export fails there, the processor takes over.',
  encoder_hardware: 'Graphics card, if possible',
  encoder_note:
    'The processor gives the same result on every computer. The graphics card is faster; if it fails, the processor takes over.',
  encoder_software: 'Processor',
  max_resolution: 'Highest resolution',
  max_resolution_note: 'Larger videos are made smaller on export. Smaller ones stay as they are.',
  res_original: 'Original',
  title: 'Video export',
} as const;
