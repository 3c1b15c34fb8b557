/** Arabic is written without its short vowels, and the synthesizer's dictionary doesn't have them for every word. */

const PARTS = /\[\[.*?\]\]|\p{Script=Arabic}[\p{Script=Arabic}\p{M}]*/gu;
const isWord = (part: string) => !part.startsWith('[');

export const arabicWords = (text: string): string[] => [...new Set((text.match(PARTS) ?? []).filter(isWord))];

const SIGNS = /[aiu]\.?:?|(?:dZ|[gd]H|[tdsz]\[|[^aiu',_|]):?/g;
const VOWEL = /^[aiu]/;
const LONG = /:$/;
/** It ends feminine words, and isn't heard after its vowel. */
const FEMININE = /ة$/;

/** Makes syllables of consonants alone, with the most frequent vowel: two by two, an odd one first. */
const spread = (consonants: readonly string[]) =>
  consonants
    .map((consonant, at) => {
      const left = consonants.length - at;
      return left % 2 === 0 || (at === 0 && left % 2 === 1) ? `${consonant}a` : consonant;
    })
    .join('');

/** The sounds of a word, with vowels where more consonants come together than Arabic allows. */
export function withVowels(word: string, sounds: string): string {
  const signs = sounds.match(SIGNS) ?? [];
  if (FEMININE.test(word) && signs.at(-1) === 't') signs[signs.length - 1] = 'a';
  let said = '';
  let last = '';
  let between: string[] = [];
  const close = (first: string) => {
    const isShut = between.length === 2 && last !== '' && !LONG.test(last);
    // The last syllable ends with a consonant, so that the others have to be even.
    const atEnd = isShut ? 2 : between.length % 2;
    const ending = last === '' ? [] : between.splice(0, first === '' ? atEnd : 1);
    said += ending.join('') + spread(between) + first;
    between = [];
  };
  for (const sign of signs) {
    if (!VOWEL.test(sign)) {
      between.push(sign);
      continue;
    }
    close(between.pop() ?? '');
    said += sign;
    last = sign;
  }
  close('');
  return said;
}

/** An Arabic text in which the words that lack vowels stand as sounds. `sounds` are those of its words. */
export function readArabic(text: string, sounds: ReadonlyMap<string, string>): string {
  const plain = (spelling: string) => spelling.replaceAll(/[',_|]/g, '');
  return text.replaceAll(PARTS, (part) => {
    const known = sounds.get(part);
    if (!known) return part;
    const said = withVowels(part, known);
    return said === plain(known) ? part : `[[${said}]]`;
  });
}
