/**
 * Words the switch that fills pauses with room tone; env names the variable that takes precedence
 * over it when set.
 */
export default {
  env_pinned: '{{env}} sets this. Change or remove it to use this switch.',
  room_tone: 'Fill pauses with room tone',
  room_tone_note:
    'Pauses, including those you write as [pause], are filled with the quiet background of the recording, so that the sound does not drop out between lines.',
  title: 'Pauses',
} as const;
