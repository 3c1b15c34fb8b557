export default {
  analytics_subtitle: 'Analytics subtitle',
  analytics_title: 'Analytics title',
  change_translator: 'Change translator',
  translator_offline: 'Translator offline',
  translator_online: 'Translator online {{provider}}',
  translator_unknown: 'Translator unknown',
  watermark_subtitle: 'Watermark subtitle',
  watermark_title: 'Watermark title',
} as const;
