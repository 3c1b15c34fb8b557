/**
 * Labels the voice menu: its groups by origin, such as cloned, designed or from the video, and the
 * messages for a voice that is gone or could not be added.
 */
export default {
  addVoiceFailed: 'The voice could not be added from the gallery. Try again.',
  addingVoice: 'Adding voice…',
  clone: 'Cloned voices',
  createVoice: 'Create voice',
  designed: 'Designed voices',
  engineDefault: 'Engine’s own voice',
  fromVideo: 'From the video',
  gallery: 'Gallery',
  missingVoice: 'This voice no longer exists. Choose another one.',
  openGallery: 'Open in gallery',
  presets: 'Ready-made designs',
  preview: 'Hear voice',
} as const;
