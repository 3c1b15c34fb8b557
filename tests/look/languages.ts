import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { readCatalogue, speechTexts } from '../../scripts/translations/catalogues.ts';
import { nest, type Texts } from '../support/catalogue-texts.ts';
import { english } from '../support/english.ts';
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
  code: string;
  texts: Texts;
  madeUp: boolean;
}

/** Lays out the texts to build with; of a real language, as far as it is translated. Tells which parts have some. */
export function layOutTexts(folder: string, name: string, sentences: readonly string[]): string[] {
  const write = (part: string, content: LookedAt) =>
    writeFileSync(join(folder, `${part}.json`), JSON.stringify(content));
  const madeUp = MADE_UP[name];
  if (!madeUp) {
    const { texts } = readCatalogue(name);
    if (texts.size === 0) throw new Error(`There are no texts in “${name}” yet.`);
    const said = [...texts].filter(([key]) => speechTexts.has(key));
    write('page', { code: name, texts: nest([...texts].filter(([key]) => !speechTexts.has(key))), madeUp: false });
    write('speech', { code: name, texts: Object.fromEntries(said), madeUp: false });
    return ['page', 'speech'];
  }
  const { code, alphabet } = madeUp;
  write('page', { code, texts: makeUpTexts(english, alphabet, code), madeUp: true });
  const said = Object.fromEntries(sentences.map((sentence) => [sentence, makeUpText(sentence, alphabet)]));
  write('speech', { code, texts: said, madeUp: true });
  return ['page', 'speech'];
}
