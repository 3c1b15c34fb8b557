/**
 * Follows the transcription of a reference clip; size is a bare number, as GB stands in the text.
 */
export default {
  busy: 'Transcribing…',
  install: 'Install {{label}} ({{size}} GB) to transcribe clips automatically',
  installing: '{{label}} is downloading. The clip is transcribed once it is ready.',
  no_words: 'No words were recognised. Type what the clip says: the voice will be closer.',
  retry: 'Transcribe again',
  then_save: 'Transcribing, then saving…',
} as const;
