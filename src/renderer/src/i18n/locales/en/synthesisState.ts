/**
 * Names the stages of generating speech, from starting the engine to receiving audio; loading and
 * loading_weights read the same.
 */
export default {
  compiling: 'Optimising model…',
  downloading: 'Downloading model…',
  importing: 'Starting engine…',
  loading: 'Loading model…',
  loading_asr: 'Preparing speech to text…',
  loading_weights: 'Loading model…',
  preparing: 'Preparing…',
  receiving: 'Receiving audio…',
} as const;
