/**
 * Words the saving of a voice and the choice of its picture. The limits are fixed in the text, 5
 * MB and 10,000 points a side, or 7,000 with 16-bit colour, so they have to be kept equal to those
 * the upload is checked against.
 */
export default {
  details: 'Technical details',
  generation_failed: 'The take could not be made. Your text is still here: try again.',
  image_limit: 'Choose a picture smaller than 5 MB.',
  image_points: 'Choose a picture with at most 10,000 points a side, or 7,000 with 16-bit colour.',
  image_unreadable: 'This picture can’t be read. Choose a PNG, JPEG or WebP file.',
  painted: 'Colours painted on this computer. Pictures by name are not searched for.',
  save_hint: 'Save this voice to use it again with one click.',
  search: 'Find pictures',
  search_empty: 'No pictures found. Try another name, or upload one.',
  search_failed: 'The picture search failed. Try again.',
  upload_image: 'Upload picture',
  use_once: 'Use once without saving',
} as const;
