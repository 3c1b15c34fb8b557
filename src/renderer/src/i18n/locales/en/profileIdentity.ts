export default {
  details: 'Details',
  generation_failed: 'Generation failed',
  image_limit: 'Image limit',
  save_hint: 'Save hint',
  search: 'Search',
  search_empty: 'Search empty',
  search_failed: 'Search failed',
  upload_image: 'Upload image',
  use_once: 'Use once',
} as const;
