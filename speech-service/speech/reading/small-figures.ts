import { decimalOf } from './figures.ts';
import type { Table } from './table.ts';
import { anyOf } from './words.ts';

const DECIMALS = {
  '¼': '25',
  '½': '5',
  '¾': '75',
  '⅕': '2',
  '⅖': '4',
  '⅗': '6',
  '⅘': '8',
  '⅛': '125',
  '⅜': '375',
  '⅝': '625',
  '⅞': '875',
};

/** Right behind a number "⅓" would make another one of it. */
const BEFORE_PART = /(?<=\d)(?=[⅐-⅞])/g;

/** "2½ kg" and "$2½" as decimals, and where the voice would take the half for another number, "2½ hours", too. */
export function fractionReader(
  { readsFractions = false, andPart = '', ...table }: Table,
  code: string,
): (text: string) => string {
  const decimal = decimalOf(code);
  const part = `[${Object.keys(DECIMALS).join('')}]`;
  const counted = anyOf(Object.keys({ ...table.units, ...table.thousands, ...table.millions }));
  const pattern = readsFractions
    ? String.raw`(?<=\p{Sc}\s?\d{1,9})${part}|(?<=\d)${part}(?=\s?(?:[%°]|${counted}))`
    : String.raw`(?<=\d)${part}`;
  const written = new RegExp(pattern, 'gu');
  return (text) =>
    text
      .replaceAll(written, (found) => decimal + DECIMALS[found as keyof typeof DECIMALS])
      .replaceAll(BEFORE_PART, andPart);
}

/** A raised 1 is a footnote, and so is whatever follows a year. */
const RAISED = /(?<=(?<!\d{3})\d)(?!¹(?![⁰¹²³⁴-⁹]))(⁻?)([⁰¹²³⁴-⁹]{1,3})(?![⁰¹²³⁴-⁹])/gu;

export const powerReader =
  ({ power, minus = '-' }: Table) =>
  (text: string): string =>
    power
      ? text.replaceAll(RAISED, (_, below: string, raised: string) =>
          power((below && `${minus} `) + raised.normalize('NFKC')),
        )
      : text;
