import type { Rule } from './table.ts';
import { END } from './words.ts';

/** "1918", "1941–1945", "1990-х" or "XIX", also with the Cyrillic letters that look like the Roman ones. */
export const YEARS = '[\\dXVIХхІ–-]{1,12}';

/**
 * "In 1918 a.d. Poland …": years or a century with which a sentence begins don't end it, though a capital follows their full
 * stop. `before`: what may stand before them, `and`: between two of them.
 */
export const openingYear = (before: string, year: string, and: string): Rule => [
  new RegExp(
    String.raw`${END}(?<=(?:^|[.!?…]${END}?\s+|\n\s*)(?=[\p{Lu}\d])(?:(?:${before})\s)?(?:\d{1,2}\s)?(?:\p{Ll}+\s)?(?:${YEARS}\s(?:${and})\s)?${YEARS}\s?(?:${year})\.${END})`,
    'gu',
  ),
  '',
];
