import type { LanguageCode } from '../languages.ts';
import { dateReader, hourReader, openingHours } from './dates-and-times.ts';
import { inFigures, joinGroups, pricesInFull, timesReader } from './figures.ts';
import { withoutMarks } from './marks.ts';
import { fractionReader, powerReader } from './small-figures.ts';
import type { Rule, Table } from './table.ts';
import { tables } from './tables.ts';
import { namedMoneyReader, priceRangeReader, unitReader } from './units.ts';
import { endMarker, unmarkEnds, wordReader } from './words.ts';

/** Sounds that were taught, marks for pauses and laughter, and addresses: none of them is text. */
const HIDDEN = /\uE000[^\uE001]*\uE001|\[(?:\s*pause[^[\]]*|[a-z-]+)\]|https?:\/\/\S+/gi;
/** Stands for one of them meanwhile. */
const PLACE = '\uE002';

type Reader = (text: string) => string;
const readers = new Map<string, Reader>();

/**
 * A text with everything in words that the synthesizer would misread. Comes before a text is cut into sentences: the full stop
 * of an abbreviation ends none.
 */
export function readOut(text: string, language: LanguageCode): string {
  const hidden = text.match(HIDDEN) ?? [];
  const read = readerFor(language)(withoutMarks(text.replaceAll(HIDDEN, PLACE)));
  let at = 0;
  return read.replaceAll(PLACE, () => hidden[at++] ?? '');
}

function readerFor(language: LanguageCode): Reader {
  const [code = ''] = language.split('-');
  const known = readers.get(code);
  if (known) return known;
  const steps = stepsOf(tables[code] ?? {}, code);
  const reader: Reader = (text) => steps.reduce((rest, step) => step(rest), text);
  readers.set(code, reader);
  return reader;
}

/** Whatever begins with a capital where the language has any. A taught name is one, too. */
const NAME = String.raw`[\p{Lu}\p{Lo}${PLACE}][\p{L}\p{M}]*`;
const NUMBER = String.raw`\d`;

const ruleReader =
  ([written, said]: Rule): Reader =>
  (text) =>
    text.replaceAll(written, said as string);

/** "€ 5 per m²" has a unit without its number. */
const signsAlone = ({ units = {} }: Table) =>
  Object.fromEntries(
    Object.entries(units)
      .filter(([unit]) => /[²³/]/.test(unit))
      .map(([unit, counted]) => [unit, typeof counted === 'string' ? counted : (counted.one ?? counted.other)]),
  );

function stepsOf(table: Table, code: string): Reader[] {
  const { first = [], leading = {}, beforeNames = {}, beforeNumbers = {}, words = {}, last = [] } = table;
  return [
    endMarker(table.openers),
    inFigures,
    joinGroups,
    fractionReader(table, code),
    timesReader(table),
    pricesInFull,
    namedMoneyReader(table),
    priceRangeReader(table),
    dateReader(table),
    openingHours(code),
    ...first.map(ruleReader),
    hourReader(table),
    powerReader(table),
    unitReader(table, code),
    wordReader(leading),
    wordReader(beforeNames, { next: NAME }),
    wordReader(beforeNumbers, { next: NUMBER }),
    wordReader({ ...signsAlone(table), ...words }, { ends: true }),
    ...last.map(ruleReader),
    unmarkEnds,
  ];
}
