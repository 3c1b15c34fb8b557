export default {
  asr: 'Asr',
  diarisation: 'Diarisation',
  dictation: 'Dictation',
  inactive: 'Inactive',
  llm: 'Llm',
  localDevice: 'Local device',
  localShort: 'Local short',
  translation: 'Translation',
  tts: 'Tts',
} as const;
