/**
 * Explains the free-text translation style, where an empty field means a neutral style.
 */
export default {
  help: 'Describe the tone, the audience and how freely to translate, such as “keep the jokes, make idioms sound natural”. It is saved with the project. Leave it empty for a neutral style.',
  label: 'Translation style',
} as const;
