export default {
  address: 'Address',
  back: 'Back',
  default_browser: 'Default browser',
  failed: 'Failed',
  forward: 'Forward',
  open_in: 'Open in',
  preview: 'Preview',
  reload: 'Reload',
  return_studio: 'Return studio',
  stop: 'Stop',
} as const;
