import { existsSync, readFileSync } from 'node:fs';
import { basename } from 'node:path';
import * as english from '../../src/renderer/src/i18n/locales/en.ts';
import { makeUpTexts, type Texts } from './made-up-texts.ts';

/**
 * What is looked at: a made-up language under the code of one whose letters English hasn't got, since the browser names
 * languages and months by it, or a real one, by its code or its file.
 */
export function languageOf(wish: string): { code: string; texts: Texts } {
  if (wish === 'long') return { code: 'uk', texts: makeUpTexts(english, 'long') };
  if (wish === 'mirrored') return { code: 'ar', texts: makeUpTexts(english, 'mirrored') };
  const file = wish.endsWith('.json') ? wish : `src/renderer/src/i18n/locales/${wish}.json`;
  if (!existsSync(file)) throw new Error(`There is no ${file}.`);
  return { code: basename(file, '.json'), texts: JSON.parse(readFileSync(file, 'utf8')) as Texts };
}
