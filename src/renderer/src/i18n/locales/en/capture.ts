export default {
  active_shortcut: 'Current shortcut',
  listening_label: 'Listening…',
  model_downloading: 'Downloading speech model…',
  model_loading: 'Loading model…',
  needs_modifier: 'Add Ctrl, Cmd, Alt or Shift to the key. Esc cancels.',
  no_speech: 'No speech heard',
  press_key: 'Press the keys…',
  record_shortcut: 'Record shortcut',
  transcribing_label: 'Transcribing…',
} as const;
