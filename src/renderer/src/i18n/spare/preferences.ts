/**
 * Texts for the settings, with a short and a long wording for autoplay.
 */
export default {
  autoplay_preview: 'Play previews at once',
  autoplay_preview_label: 'Play a preview as soon as it is ready',
  open: 'Open',
  title: 'Settings',
} as const;
