/**
 * Labels the buttons that lead from a failure to its remedy. The models_ variants name a
 * particular kind of model, while models is the general one.
 */
export default {
  add_transcript: 'Type the transcript',
  credentials: 'Add token',
  free_memory: 'Free memory',
  logs: 'Open logs',
  media: 'Open audio tools',
  models: 'Open models',
  models_asr: 'Speech-to-text models',
  models_diarisation: 'Speaker recognition models',
  models_tts: 'Text-to-speech engines',
  performance: 'Choose device',
  storage: 'Open storage settings',
} as const;
