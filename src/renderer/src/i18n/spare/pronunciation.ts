/**
 * One notice for each step that can fail: exporting, loading and saving.
 */
export default {
  export_error: 'The words could not be saved as a file.',
  load_error: 'The words could not be loaded.',
  save_error: 'This word could not be saved.',
} as const;
