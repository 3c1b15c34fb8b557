import { valueOf } from './figures.ts';
import type { Rule } from './table.ts';

/** A hyphen also parts results, telephone numbers and the names of models: those don't rise, or count nothing. */
export const risingRange = (to: string, dash = String.raw`\s?[-–~]\s?`): Rule => [
  new RegExp(
    String.raw`(?<![\d.,:-]|\p{L}-)([1-9]\d{0,3}(?:[.,]\d+)*)${dash}` +
      String.raw`(?=((?<=\d{4}${dash})\d{4}(?!\d)|\d+(?:[.,]\d+)*(?=\s?[%°\p{Sc}\p{L}])))`,
    'gu',
  ),
  (found, one, other) => (valueOf(one!) < valueOf(other!) ? `${one} ${to} ` : found!),
];
