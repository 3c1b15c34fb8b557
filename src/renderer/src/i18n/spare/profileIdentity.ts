/**
 * Says that picture search isn't set up, and offers uploading instead.
 */
export default {
  search_unavailable: 'The picture search is not set up. Upload a picture instead.',
} as const;
