export default {
  busy: 'Busy',
  install: 'Install {{label}} {{size}}',
  installing: 'Installing {{label}}',
  retry: 'Retry',
} as const;
