/** Vowels of Thai and Lao that are written before the consonant a name begins with. */
const WRITTEN_BEFORE = /^[\u0e40-\u0e44\u0ec0-\u0ec4]/;
/** The Arabic "the", with which half of all words would begin. */
const ARTICLE = /^ال(?=\p{L}{2})/u;

/** What a name is known by where there is room for one letter. */
export const firstLetter = (word = ''): string =>
  Array.from(word.replace(WRITTEN_BEFORE, '').replace(ARTICLE, ''))[0] ?? '';

/** Up to two letters that stand for a person or an account; of a mail address only the first. */
export function initials(name: string): string {
  const words = name.includes('@') ? [name.trim()] : name.trim().split(/\s+/);
  return words
    .slice(0, 2)
    .map((word) => firstLetter(word))
    .join('')
    .toUpperCase();
}
