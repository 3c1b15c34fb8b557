import type { Rule } from './table.ts';

const GROUPS = ['', 'nghìn', 'triệu', 'tỷ'];
const NUMBERS = /(?<![\d.,+-])(?:[1-9]\d{0,2}(?:\.\d{3})+|[1-9]\d{0,11})(?![\d]|\.\d)/g;

/** Behind ten, five has another name. */
const five = (digits: string) => digits.replace(/15$/, '10 lăm');

/** A group of three digits behind others: its noughts are said, too. */
const inner = (digits: string) =>
  digits.replace(/^0(?=[1-9])/, 'không trăm ').replace(/^00(?=[1-9])/, 'không trăm linh ');

function inWords(number: string): string {
  const groups = number.replaceAll('.', '').match(/\d{1,3}(?=(?:\d{3})*$)/g) ?? [];
  const said = groups.map((digits, at) => {
    const name = GROUPS[groups.length - 1 - at]!;
    if (/^0+$/.test(digits) && groups.length > 1) return '';
    return `${five(at > 0 ? inner(digits) : digits)} ${name}`.trim();
  });
  return said.filter(Boolean).join(' ');
}

/** The synthesizer says the noughts behind thousands, as if 5.000 were "five thousand no hundred". */
export const vietnameseNumbers: readonly Rule[] = [
  [/(?<=\d,)15(?!\d)/g, (fraction) => five(fraction!)],
  [NUMBERS, (number) => inWords(number!)],
];
