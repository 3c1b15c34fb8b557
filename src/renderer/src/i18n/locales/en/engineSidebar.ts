/**
 * Labels the engine list by task, and marks what is off or runs locally.
 */
export default {
  asr: 'Speech to text',
  diarisation: 'Speaker recognition',
  dictation: 'Dictation',
  inactive: 'Off',
  llm: 'Writing help',
  localDevice: 'This computer',
  localShort: 'Local',
  translation: 'Translation',
  tts: 'Text to speech',
} as const;
