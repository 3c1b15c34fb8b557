/**
 * Words the two modes of the dictation shortcut and the list of special words. prompt_sub names
 * the engines that use the list, so it changes with them.
 */
export default {
  mode_hold: 'Hold',
  mode_label: 'Dictation mode',
  mode_sub: 'Toggle: press once to start and again to stop. Hold: speak while you hold the shortcut.',
  mode_toggle: 'Toggle',
  prompt_label: 'Names and special words',
  prompt_sub:
    'Write names, technical terms or spellings that you will say. Faster Whisper, MLX Whisper and OpenAI-compatible engines use them; an OpenAI-compatible server receives them together with your audio.',
} as const;
