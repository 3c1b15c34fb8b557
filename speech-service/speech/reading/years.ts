import type { Rule } from './table.ts';
import { END } from './words.ts';

/**
 * "In 1918 a.d. Poland …": a year with which a sentence begins doesn't end it, though a capital follows its full stop. `before`:
 * what may stand before the date.
 */
export const openingYear = (before: string, year: string): Rule => [
  new RegExp(
    String.raw`${END}(?<=(?:^|[.!?…]${END}?\s+|\n\s*)(?=[\p{Lu}\d])(?:(?:${before})\s)?(?:\d{1,2}\s)?(?:\p{Ll}+\s)?\d{4}\s?${year}\.${END})`,
    'gu',
  ),
  '',
];
