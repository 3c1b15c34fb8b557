/**
 * Button texts for hearing, stopping and dictation samples. The two `aria_` texts need `label`,
 * which tells apart buttons that look alike to a screen reader.
 */
export default {
  aria_hear: 'Hear “{{label}}”',
  aria_pause: 'Pause “{{label}}”',
  dictation_hear: 'Hear',
  dictation_lede_hotkey_only:
    'Hold the shortcut above in any application, speak, then let go. Your words appear where you were typing. Press it now to test it.',
  dictation_stop: 'Stop',
  preset_preview: 'Hear it',
  preset_stop: 'Stop',
} as const;
