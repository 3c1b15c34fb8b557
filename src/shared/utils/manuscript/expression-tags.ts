/** Sounds that an engine makes where the token stands in the script. */
export const TAGS = [
  '[laughter]',
  '[sigh]',
  '[confirmation-en]',
  '[question-en]',
  '[question-ah]',
  '[question-oh]',
  '[question-ei]',
  '[question-yi]',
  '[surprise-ah]',
  '[surprise-oh]',
  '[surprise-wa]',
  '[surprise-yo]',
  '[dissatisfaction-hnn]',
] as const;

/** Every reaction that some engine knows. */
export const KNOWN_TAGS: readonly string[] = [...TAGS, '[breath]'];
