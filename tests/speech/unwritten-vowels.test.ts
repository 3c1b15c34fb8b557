/*
 * Checks that the short vowels, which Arabic script leaves out, are put back into a word's
 * phonemes, first on single words and then through the whole synthesizer.
 */
import { withVowels } from '#speech/speech/by-language/arabic.ts';
import { synthesize } from '#speech/speech/synthesizer.ts';
import { expect, test } from 'vitest';

test.each([
  ['كلمات', "klm'a:t", 'kalma:t'],
  ['يستخدم', 'jstXdm', 'jastaXdam'],
  ['النماذج', "?annm'a:DdZ", '?annama:DadZ'],
  ['واحدة', "w'a:Hdt", 'wa:Hda'],
  ['أن', '?n', '?an'],
  // These lack nothing.
  ['بنت', "b'int", 'bint'],
  ['الشمس', "?aSS'ams", '?aSSams'],
])('the Arabic word %s can be said', (word, sounds, said) => {
  expect(withVowels(word, sounds)).toBe(said);
});

test('an Arabic text is spoken with the vowels that nobody writes', async () => {
  const speak = async (text: string) =>
    (await synthesize(text, 'ar', { variant: 'f2', pitch: 50, rate: 1 }, 1)).samples;
  // The double brackets hold phonemes, so equal samples prove that the plain word was spoken as
  // wa:Hda.
  expect(await speak('كتب واحدة')).toEqual(await speak('كتب [[wa:Hda]]'));
});
