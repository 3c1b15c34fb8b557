export default {
  asr: 'ASR',
  diarisation: 'Speaker recognition',
  dictation: 'Dictation',
  inactive: 'Off',
  llm: 'LLM',
  localDevice: 'This computer',
  localShort: 'Local',
  translation: 'Translation',
  tts: 'TTS',
} as const;
