/**
 * Words the settings for usage figures, the translator and the watermark. These texts make
 * promises, such as never sharing text or sound with the figures, so they must change together
 * with the code that collects or sends data.
 */
export default {
  analytics_subtitle:
    'Shares anonymous figures, such as the pages you open, the engine, the language, the length of texts and the kinds of errors. Never your text or sound.',
  analytics_title: 'Help improve Ondrelle',
  change_translator: 'Change translator',
  stays_here:
    'Ondrelle does its work on this computer, and your sound stays here unless you share it, make a phone call or use an engine elsewhere.',
  translator_offline: 'Offline only',
  translator_online: 'Online: {{provider}}',
  translator_unknown: 'Unknown',
  watermark_subtitle:
    'Marks sound as made by AI, so that it can be recognised later. You cannot hear it. Applies to new takes.',
  watermark_title: 'Inaudible watermark',
} as const;
