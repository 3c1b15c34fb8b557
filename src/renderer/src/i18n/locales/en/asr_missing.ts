/**
 * Words the prompt for a missing speech-to-text model, from the choice between accuracy and speed
 * to a failed download. Values are filled in by name, so {{label}} and {{message}} must keep their
 * spelling.
 */
export default {
  choose: 'Choose a model. Nothing is downloaded until you click.',
  download: 'Download {{label}}',
  group_offline: 'Most accurate. Transcribes after you have spoken.',
  group_streaming: 'Fastest. Shows text while you speak.',
  install_failed: 'The download could not start: {{message}}',
  installed: 'Installed',
  message: 'This needs a speech-to-text model, and none is installed.',
  other_models: 'Other models',
  use: 'Use {{label}}',
} as const;
