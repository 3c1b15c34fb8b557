/**
 * A progress word in small letters, fit to stand inside a line.
 */
export default {
  downloading: 'downloading',
} as const;
