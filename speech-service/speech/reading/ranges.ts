import type { Rule } from './table.ts';

/** A hyphen also parts results, telephone numbers and the names of models: those don't rise, or count nothing. */
export const risingRange = (to: string): Rule => [
  /(?<![\d.,:-]|\p{L}-)([1-9]\d{0,3}(?:[.,]\d+)*)\s?[-–~]\s?(?=((?<=\d{4}\s?[-–~]\s?)\d{4}(?!\d)|\d+(?:[.,]\d+)*(?=\s?[%°\p{L}])))/gu,
  (found, one, other) => (valueOf(one!) < valueOf(other!) ? `${one} ${to} ` : found!),
];

/** Whatever parts thousands and fractions: both numbers are written alike. */
const valueOf = (number: string) => Number(number.replaceAll(/\D/g, ''));
