export default {
  choose: 'Choose',
  download: 'Download {{label}}',
  group_offline: 'Group offline',
  group_streaming: 'Group streaming',
  install_failed: 'Install failed {{message}}',
  installed: 'Installed',
  message: 'Message',
  other_models: 'Other models',
  use: 'Use {{label}}',
} as const;
