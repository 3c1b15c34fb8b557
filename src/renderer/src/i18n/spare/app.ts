export default {
  coming_soon: 'Coming soon',
  tagline: 'Local voice cloning. Nothing leaves your computer.',
  version_dev: 'v{{version}} · Development',
} as const;
