export default {
  add_transcript: 'Add transcript',
  credentials: 'Credentials',
  free_memory: 'Free memory',
  logs: 'Logs',
  media: 'Media',
  models: 'Models',
  models_asr: 'Models asr',
  models_diarisation: 'Models diarisation',
  models_tts: 'Models tts',
  performance: 'Performance',
  storage: 'Storage',
} as const;
