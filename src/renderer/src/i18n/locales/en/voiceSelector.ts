export default {
  addVoiceFailed: 'Add voice failed',
  addingVoice: 'Adding voice',
  clone: 'Clone',
  createVoice: 'Create voice',
  designed: 'Designed',
  engineDefault: 'Engine default',
  fromVideo: 'From video',
  gallery: 'Gallery',
  missingVoice: 'Missing voice',
  openGallery: 'Open gallery',
  presets: 'Presets',
  preview: 'Preview',
} as const;
