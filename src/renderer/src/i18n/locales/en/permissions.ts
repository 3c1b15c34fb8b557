export default {
  accessibility: 'Accessibility',
  accessibility_why: 'Accessibility why',
  desc: 'Desc',
  microphone: 'Microphone',
  microphone_why: 'Microphone why',
  open_settings: 'Open settings',
  status_denied: 'Status denied',
  status_granted: 'Status granted',
  status_prompt: 'Status prompt',
  status_unknown: 'Status unknown',
  title: 'Title',
  web_note: 'Web note',
} as const;
