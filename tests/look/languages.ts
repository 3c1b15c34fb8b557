/*
 * Writes `page.json` and `speech.json`, the texts of the languages to look at. A made-up language
 * is derived from the English texts, while real ones are read from their catalogues and divided by
 * key between the two files. Both ways write the same shape, and `madeUp` tells the reader which
 * it was.
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { readCatalogue, speechTexts, translatedLanguages } from '../../scripts/translations/catalogues.ts';
import { nest, type Texts } from '../../scripts/translations/catalogue-texts.ts';
import { english } from '../../scripts/translations/english.ts';
import { makeUpText, makeUpTexts, type Alphabet } from './made-up-texts.ts';

/**
 * Made-up languages go under the code of one that has other letters than English: the browser names languages and months
 * by it.
 */
const MADE_UP: Readonly<Record<string, { code: string; alphabet: Alphabet }>> = {
  long: { code: 'uk', alphabet: 'long' },
  mirrored: { code: 'ar', alphabet: 'mirrored' },
};

export interface LookedAt {
  languages: { code: string; texts: Texts }[];
  madeUp: boolean;
}

const isSpoken = (key: string) => speechTexts.has(key);

/** Lays out the texts to build with; those of a real language as far as it is translated. */
export function layOutTexts(folder: string, names: readonly string[], sentences: readonly string[]): void {
  const write = (part: string, content: LookedAt) =>
    writeFileSync(join(folder, `${part}.json`), JSON.stringify(content));
  // A made-up language has to be asked for alone: “long” with a second name joins to a key that
  // isn't here, and both are then read as real codes.
  const madeUp = MADE_UP[names.join()];
  if (madeUp) {
    const { code, alphabet } = madeUp;
    write('page', { languages: [{ code, texts: makeUpTexts(english, alphabet, code) }], madeUp: true });
    // The English sentence is itself the key of its made-up form.
    const said = Object.fromEntries(sentences.map((sentence) => [sentence, makeUpText(sentence, alphabet)]));
    write('speech', { languages: [{ code, texts: said }], madeUp: true });
    return;
  }
  const catalogues = (names.join() === 'all' ? translatedLanguages() : names).map((code) => {
    const texts = [...readCatalogue(code).texts];
    // Thrown before either file is written, so an empty catalogue leaves no half-finished pair.
    if (texts.length === 0) throw new Error(`There are no texts in “${code}” yet.`);
    return { code, texts };
  });
  write('page', {
    languages: catalogues.map(({ code, texts }) => ({ code, texts: nest(texts.filter(([key]) => !isSpoken(key))) })),
    madeUp: false,
  });
  // These stay flat under their full keys, unlike the nested texts of the page.
  write('speech', {
    languages: catalogues.map(({ code, texts }) => ({
      code,
      texts: Object.fromEntries(texts.filter(([key]) => isSpoken(key))),
    })),
    madeUp: false,
  });
}
