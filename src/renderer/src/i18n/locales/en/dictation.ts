/**
 * Describes the dictation settings: echo cancellation, text clean-up and spoken punctuation. The
 * two refine notes separate a clean-up that failed from one that ran out of time, but both tell
 * the user that the words came through as spoken, so nothing was lost.
 */
export default {
  aec_description: 'Removes Ondrelle’s own sound from the microphone.',
  aec_experimental: 'Experimental',
  aec_hint:
    'You can then dictate during previews, dubs and videos, and only your words are written. It needs some computing power: leave it off if you never do this.',
  aec_row_title: 'Echo cancellation for dictation',
  aec_title: 'Dictating while something plays',
  cleanup_title: 'Text clean-up',
  flag_preserve_technical: 'Keep technical terms',
  flag_self_correction: 'Follow your own corrections',
  flag_smart_cleanup: 'Remove filler words',
  refine_failed_note: 'The last clean-up failed, so you got the text as you said it.',
  refine_timeout_note: 'The last clean-up took too long, so you got the text as you said it.',
  spoken_punctuation: 'Spoken punctuation',
  spoken_punctuation_desc: 'Say “comma”, “period”, “question mark” or “new line” to write it. English only.',
} as const;
