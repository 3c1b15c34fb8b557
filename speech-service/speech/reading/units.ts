import { decimalOf } from './figures.ts';
import type { Counted, Table } from './table.ts';
import { anyOf, capitalised, END, finder } from './words.ts';

const MONEY = /\p{Sc}$/u;
const NUMBER = String.raw`\d+(?:[.,]\d+)*`;
const BLANK = String.raw`[^\S\n]?`;
/** What goes on behind the full stop of thousands: other money, and people whose name has a capital. */
const THOUSANDS_OF = String.raw`\p{Lu}{2}|\p{Sc}|\p{Lu}\p{Ll}+(?:ów|jan|landers|itsers|anen|elgen)(?!\p{L})`;
const LETTER = /[\p{Lu}\p{Ll}]/u;
const CENTS = /^(.+)[.,](\d\d)$/;

const formsOf = (counted: Counted) => (typeof counted === 'string' ? [counted] : Object.values(counted));
const signsOf = ({ units = {} }: Table) => Object.keys(units).filter((unit) => MONEY.test(unit));

/** Other money that people put some signs before. Beside a price in euros, "peso" is what a thing weighs. */
const SHARED_SIGN = /^[$¥￥]$/;
const OTHER_MONEY =
  'peso pesos bucks yuan песо юаней 比索 披索 日元 日圆 人民币 块 塊 ペソ 人民元 페소 위안 पेसो युआन เปโซ หยวน'.split(
    ' ',
  );

/** A sign of money says nothing where its word stands, too: "$500 pesos" and "€5 euros". */
export function namedMoneyReader(table: Table): (text: string) => string {
  const { units = {}, thousands, millions } = table;
  const signs = signsOf(table);
  const names = signs.flatMap((sign) => formsOf(units[sign]!));
  const many = anyOf(Object.keys({ ...thousands, ...millions }));
  const amount = String.raw`${NUMBER}(?:[–-]${NUMBER})?(?:${BLANK}(?:${many})(?:\sd[ei])?)?`;
  const beside = (some: readonly string[], words: readonly string[]) => {
    const sign = anyOf(some);
    const money = anyOf([...new Set(words.flatMap((name) => [name, capitalised(name)]))]);
    // "$5 Canadian dollars", "5 $ dollars".
    return String.raw`(?<![\p{Lu}\p{Ll}])(?:${sign})${BLANK}(?=${amount}${BLANK}(?:\p{Lu}\p{Ll}+\s)?(?:${money}))|(?<=\d)${BLANK}(?:${sign})(?=${BLANK}(?:${money}))`;
  };
  const shared = signs.filter((sign) => SHARED_SIGN.test(sign));
  const pattern = new RegExp(`${beside(signs, names)}|${beside(shared, OTHER_MONEY)}`, 'gu');
  return (text) => text.replaceAll(pattern, '');
}

/** A sign of money before a range counts both its numbers: "$5-10 million" is read as "5-10 million $". */
export function priceRangeReader(table: Table): (text: string) => string {
  const magnitudes = anyOf(Object.keys({ ...table.thousands, ...table.millions }));
  const pattern = new RegExp(
    String.raw`(?<![\p{Lu}\p{Ll}])(${anyOf(signsOf(table))})${BLANK}(${NUMBER})([-–~～〜])(?:\1${BLANK})?(${NUMBER})` +
      String.raw`(?![\p{Lu}\p{Ll}\p{N}]|[.,:–-]\d)(?:${BLANK}(${magnitudes}))?(?!${BLANK}(?:[%°]|${anyOf(Object.keys(table.units ?? {}))}))`,
    'gu',
  );
  return (text) =>
    text.replaceAll(pattern, (_, sign: string, from: string, dash: string, number: string, magnitude?: string) => {
      // Some voices would name a hyphen.
      const to = dash === '-' ? '–' : dash;
      // Cents are told only beside a sign of their own.
      if (!magnitude && (CENTS.test(from) || CENTS.test(number))) return `${sign}${from}${to}${sign}${number}`;
      return [from + to + number, magnitude, sign].filter(Boolean).join(' ');
    });
}

/** Reads what stands around a number: its minus, thousands or millions, and what it counts. */
export function unitReader(table: Table, code: string): (text: string) => string {
  const { units = {}, thousands = {}, millions = {}, cents = {}, and = '', minus = '' } = table;
  const plural = new Intl.PluralRules(code);
  const decimal = decimalOf(code);
  const ruleOf = (number: string) => {
    const [whole = '', ...rest] = number.split(decimal);
    return plural.select(Number(`${whole.replaceAll(/\D/g, '')}.${rest.join('')}`));
  };
  const formOf = (counted: Counted, rule: Intl.LDMLPluralRule) =>
    typeof counted === 'string' ? counted : (counted[rule] ?? counted.other);
  const magnitudes = { ...thousands, ...millions };
  const [unitOf, magnitudeOf, centOf] = [finder(units), finder(magnitudes), finder(cents)];
  const isThousand = finder(thousands);

  /** "12,50 €" is twelve euros and fifty cents. */
  const priceOf = (number: string, unit: string): string[] | undefined => {
    const [, whole, rest] = CENTS.exec(number) ?? [];
    const cent = centOf(unit);
    if (!whole || !rest || !cent) return undefined;
    const money = [whole, formOf(unitOf(unit)!, ruleOf(whole))];
    const change = [String(Number(rest)), formOf(cent, ruleOf(rest))];
    if (rest === '00') return money;
    return whole === '0' ? change : [...money, and, ...change];
  };

  const pattern = new RegExp(
    String.raw`(?:(?<![^\s\p{Ps}\p{Pi}])-|(−))?(?:(?<![\p{Lu}\p{Ll}])(${anyOf(signsOf(table))})${BLANK})?(?<![\p{Lu}\p{Ll}\p{N}]|\d[.,:/])(${NUMBER})` +
      String.raw`(?:${BLANK}(${anyOf(Object.keys(magnitudes))})(?:${END}(?=\s+(?:${THOUSANDS_OF})))?)?` +
      // "$5 €4" are two prices.
      String.raw`(?:${BLANK}(${anyOf(Object.keys(units))})(?<!\s\p{Sc}(?=\d)))?`,
    'gu',
  );
  return (text) =>
    text.replaceAll(pattern, (found: string, below, sign, number: string, magnitude, after, at: number) => {
      const isBeforeLetter = LETTER.test(text.charAt(at + found.length));
      // "$5USD" isn't about "dollarsUSD".
      if (sign && !magnitude && !after && isBeforeLetter) return found;
      const unit = after ?? sign ?? '';
      const [counted, many] = [unitOf(unit), magnitudeOf(magnitude ?? '')];
      const isBelow = below || (counted && found.startsWith('-'));
      if (!counted && !many && !(isBelow && minus)) return found;
      const rule = ruleOf(number);
      const countedRule = many ? plural.select(isThousand(magnitude) ? 1000 : 1_000_000) : rule;
      const said = (!many && priceOf(number, unit)) || [
        number,
        many ? formOf(many, rule) : '',
        counted ? formOf(counted, countedRule) : '',
      ];
      return [isBelow ? minus || '-' : '', ...said].filter(Boolean).join(' ') + (isBeforeLetter ? ' ' : '');
    });
}
