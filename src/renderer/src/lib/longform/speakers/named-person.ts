import type { IsName } from './names-in.ts';

const setOf = (words: string) => new Set(words.split(' '));

/** Or what stands in an article's place. */
export const ARTICLES = setOf('the a an my our your his her their');
export const PRONOUNS = setOf('i we he she they it');
/** They stand before a name, and for one. */
export const TITLES = setOf(
  'mr mrs ms miss missis mx dr st sir dame lady lord madam madame mademoiselle monsieur father mother brother sister uncle aunt cousin grandfather grandmother doctor professor captain colonel major general admiral lieutenant sergeant inspector judge reverend master mistress king queen prince princess duke duchess count countess baron baroness herr frau fräulein',
);
/** They alone name nobody, as in "the old fox". */
const QUALITIES = setOf(
  'old older oldest elder eldest young younger youngest little small big tall short fat stout thin poor rich good dear kind fair dark pale deep low soft loud clear hoarse gruff shrill strange first second third last other new black white red grey gray green blue golden',
);
/** Of several persons one is called just so. */
const ALONE = setOf('first second third last other older elder eldest younger youngest');
/** In a short text nothing else tells that they are no names. */
const NOBODY = setOf(
  'and but then so or yet now here there this that all both some none nobody nothing somebody something everybody everyone former latter when while after before as if though because since until once at in on for from with to by of only just even still again later soon meanwhile perhaps maybe yes no oh well today tonight yesterday tomorrow inside outside upstairs downstairs early sadly conversation silence',
);
/** They stand within a name, as in "Anna van der Berg". */
const PARTICLES = setOf('van von der de del della di da du la le');
/** They may end the sentence after a person. */
const AFTERWARDS = /^(?:again|then|now|too|also|aloud|back|once|at|in|to|with|and|as|\w+(?:ing|self|ly))$/;

export const isCapital = (word = '') => /^\p{Lu}/u.test(word);
export const isAdverb = (word = '') => /^\p{Ll}+ly$/u.test(word);
/** As a title is listed. */
export const plain = (word = '') => word.toLowerCase().replace('.', '');
const isQuality = (word = '') => QUALITIES.has(plain(word)) || /^\p{Ll}+-\p{Ll}+ed$/u.test(word);

const goesOnAsName = (words: readonly string[], at: number): boolean =>
  isCapital(words[at]) || (PARTICLES.has(words[at] ?? '') && goesOnAsName(words, at + 1));

export interface Person {
  name: string;
  /** The place of the word after it. */
  end: number;
}

/** Whoever is named from a word on: "Ann", "Mr. Reed" and "the old fox" are, while "slowly" names nobody. */
export function personAt(words: readonly string[], at: number, isName: IsName): Person | undefined {
  const [first = ''] = words.slice(at);
  const hasArticle = ARTICLES.has(first.toLowerCase());
  if (PRONOUNS.has(first.toLowerCase())) return { name: first, end: at + 1 };
  const start = hasArticle ? at + 1 : at;
  let end = start;
  const opensName = (word: string) => isCapital(word) && !NOBODY.has(word.toLowerCase()) && isName(word);
  /** "In Fenchurch Street Lord Hale said" */
  const beginsAnew = () =>
    isCapital(words[end]) &&
    !TITLES.has(plain(words[end])) &&
    isCapital(words[end + 1]) &&
    TITLES.has(plain(words[end + 1])) &&
    goesOnAsName(words, end + 2);
  const takesNext = () => {
    const [word, next] = [words[end], words[end + 1]];
    if (!next || next === 'I' || beginsAnew()) return false;
    if (hasArticle && next === 'voice') return true;
    if (goesOnAsName(words, end + 1))
      return hasArticle || TITLES.has(plain(word)) || isQuality(word) || PARTICLES.has(word!) || opensName(word!);
    return hasArticle && !AFTERWARDS.test(next) && (isQuality(word) || end + 2 === words.length);
  };
  while (takesNext()) end++;
  const last = words[end];
  if (!last || isAdverb(last) || NOBODY.has(last.toLowerCase())) return undefined;
  if (hasArticle && ((isQuality(last) && !ALONE.has(last)) || words.slice(start, end + 1).includes('voice')))
    return undefined;
  const isPerson = hasArticle || (isCapital(last) && (end > start || TITLES.has(plain(last)) || isName(last)));
  if (!isPerson) return undefined;
  // Little Ann is Ann, while the old fox may not be the only one.
  const named = words
    .slice(start, end + 1)
    .filter((word) => !isCapital(last) || isCapital(word) || PARTICLES.has(word));
  return { name: named.join(' '), end: end + 1 };
}
