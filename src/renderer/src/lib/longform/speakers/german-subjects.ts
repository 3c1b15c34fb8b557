import { NAMES } from './telling-words.ts';

/** Stands for "er", "sie" and whoever else a German narration leaves without a name. */
export const GERMAN_PRONOUN = 'sie';

/** It opens its sentence, but not in "Clara reichte er die Hand" or "Clara und Emil nickten". */
const SUBJECT = new RegExp(
  String.raw`(?:^\s*|[.!?…]\s+)(?:(?:Der|Die|Das) )?(${NAMES})(?= \p{Ll})(?! (?:und|\p{Ll}+ er)(?!\p{L}))`,
  'gu',
);

/** Whom the sentences of a German narration are about, as far as they begin with a name or a noun. */
export const germanSubjects = (narration: string): string[] =>
  Array.from(narration.matchAll(SUBJECT), ([, name = '']) => name);
