export default {
  search_unavailable: 'Image search is not set up. Upload an image instead.',
} as const;
