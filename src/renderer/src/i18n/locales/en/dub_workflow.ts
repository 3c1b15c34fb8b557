/**
 * Reports the outcome of work on dub lines: import, clean-up, copying delivery and translation.
 * Messages such as imported_cues and dropped_overlap put the number after a colon, so one wording
 * serves every count; cleaned and mirror_applied build it into the sentence and therefore need
 * _one and _other. segments_clean and mirror_none cover a run that changed nothing, which is not a
 * failure and would read oddly as "0 lines removed".
 */
export default {
  cinematic_no_llm: 'This quality needs a language model. Set one up under Settings → Models → LLM.',
  clamped_to_duration: 'Cut at the end of the video: {{count}}',
  cleaned_one: '{{count}} line removed',
  cleaned_other: '{{count}} lines removed',
  cleanup_failed: 'The lines could not be cleaned up: {{message}}',
  dialect_not_applied:
    'This dialect needs a language model. Switch the translation engine to OpenAI/Ollama, or choose Cinematic.',
  dialect_used: 'This engine writes only {{variant}}. Your dialect needs a translation engine with a language model.',
  dropped_overlap: 'Left out because they overlap others: {{count}}',
  generating_dub: 'Generating dub…',
  imported_cues: 'Lines imported from {{file}}: {{count}}',
  mirror_applied_one: 'Delivery copied to {{count}} line',
  mirror_applied_other: 'Delivery copied to {{count}} lines',
  mirror_failed: 'The delivery could not be copied: {{message}}',
  mirror_insufficient: 'There is not enough clear speech to copy the delivery from.',
  mirror_none: 'No line needed changing',
  segments_clean: 'Nothing to clean up',
  skipped_malformed: 'Left out because they could not be read: {{count}}',
  stop_failed: 'It could not be stopped. Wait a moment, then try again.',
  transcribing_audio: 'Transcribing…',
  unsupported_translation_language:
    'NLLB does not translate into {{languages}}. Choose another language or translation engine.',
} as const;
