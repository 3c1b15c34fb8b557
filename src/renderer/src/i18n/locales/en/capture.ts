/**
 * Gives the states and problems of spoken input and of recording its shortcut. not_kept and
 * not_typed must stay distinct: in the first the text arrived but was not stored, in the second it
 * did not arrive.
 */
export default {
  active_shortcut: 'Current shortcut',
  listening_label: 'Listening…',
  model_downloading: 'Downloading speech model…',
  model_loading: 'Loading model…',
  needs_modifier: 'Add Ctrl, Cmd, Alt or Shift to the key. Esc cancels.',
  no_speech: 'No speech heard',
  not_kept: 'The text was written, but there is no room to keep it in Transcriptions. Delete some of them.',
  not_typed: 'The text could not be written there. Copy it from here instead.',
  not_understood: 'The speech model could not make words of this. Try again, or choose another model.',
  press_key: 'Press the keys…',
  record_shortcut: 'Record shortcut',
  transcribing_label: 'Transcribing…',
} as const;
