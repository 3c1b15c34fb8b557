/*
 * Checks that codeOfNamed turns English names of languages into short codes and hands back what it
 * doesn't know. The long list shows that no usual name is left out, the short ones fix single
 * codes and the unknown cases.
 */
import { codeOfNamed } from '#shared/utils/code-of-named.ts';
import { expect, test } from 'vitest';

/** All that the usual models for recognising speech are trained on. */
const NAMED = `english chinese german spanish russian korean french japanese portuguese turkish polish catalan dutch arabic swedish
  italian indonesian hindi finnish vietnamese hebrew ukrainian greek malay czech romanian danish hungarian tamil norwegian thai urdu
  croatian bulgarian lithuanian latin maori malayalam welsh slovak telugu persian latvian bengali serbian azerbaijani slovenian
  kannada estonian macedonian breton basque icelandic armenian nepali mongolian bosnian kazakh albanian swahili galician marathi
  punjabi sinhala khmer shona yoruba somali afrikaans occitan georgian belarusian tajik sindhi gujarati amharic yiddish lao uzbek
  faroese pashto turkmen nynorsk maltese sanskrit luxembourgish myanmar tibetan tagalog malagasy assamese tatar hawaiian lingala
  hausa bashkir javanese sundanese cantonese`;

test('a language that another program has named is known by its code, and nothing is guessed', () => {
  const codes = NAMED.split(/\s+/).map(codeOfNamed);
  // An unknown name comes back unchanged and mostly fails the pattern by its length. "lao" has
  // three letters itself and would slip through, so it is looked for by name.
  expect(codes.filter((code) => !/^[a-z]{2,3}$/.test(code) || code === 'lao')).toEqual([]);
  // Two names with one code, such as norwegian and nynorsk, would make the set smaller than the
  // list.
  expect(new Set(codes).size).toBe(codes.length);
  expect(['English', 'chinese', 'romanian', 'galician', 'haitian creole'].map(codeOfNamed)).toEqual([
    'en',
    'zh',
    'ro',
    'gl',
    'ht',
  ]);
  for (const other of ['', 'en', 'pt-BR', 'yue', 'klingon']) expect(codeOfNamed(other)).toBe(other);
});
