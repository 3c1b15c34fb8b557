export default {
  encoder: 'Encoder',
  encoder_detected: 'Encoder detected {{names}}',
  encoder_hardware: 'Encoder hardware',
  encoder_note: 'Encoder note',
  encoder_software: 'Encoder software',
  max_resolution: 'Max resolution',
  max_resolution_note: 'Max resolution note',
  res_original: 'Res original',
  title: 'Title',
} as const;
