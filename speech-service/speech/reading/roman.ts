import { fromRoman } from '#shared/utils/from-roman.ts';
import type { Rule } from './table.ts';
import { atStartToo } from './words.ts';

/** Of centuries, kings and chapters: no higher than 39, so that no abbreviation is taken for one. */
export const ROMAN = 'X{0,3}(?:IX|IV|V?I{0,3})(?<=[IVX])';

/** Behind the name of a ruler, which is found first. A single X follows other names, too. */
export const AFTER_NAME = new RegExp(
  String.raw`(?<=(?<!\p{L})(\p{Lu}\p{Ll}+)\s)(?!X(?!\p{L}))(${ROMAN})(?![\p{L}\d:'’])`,
  'gu',
);

/** Reads them as plain numbers behind what is numbered, such as chapters. */
export const numberedBy = (words: string): Rule => [
  new RegExp(
    // Also the second one of "XV–XVI".
    String.raw`(?<=(?<!\p{L})(?:${atStartToo(words)})\s(?:[XVI]{1,7}[–-])?)(${ROMAN})(?![\p{L}\d'’])`,
    'gu',
  ),
  (roman) => String(fromRoman(roman!)),
];
