/*
 * Builds Polish ordinals by putting an adjective ending behind a stem. The last letters of the
 * noun or name beside the number choose that ending, and tens and ones both receive it, so that
 * they agree. Thousands and hundreds before them stay in figures, apart from a thousand in the
 * years from 1000 to 1999.
 */
import { endingBy, type Endings } from './ordinals.ts';

/** Without their endings. */
const SMALL = (
  '- pierwsz drug trzec czwart piąt szóst siódm ósm dziewiąt dziesiąt jedenast dwunast trzynast czternast piętnast ' +
  'szesnast siedemnast osiemnast dziewiętnast'
).split(' ');
const TENS =
  '- - dwudziest trzydziest czterdziest pięćdziesiąt sześćdziesiąt siedemdziesiąt osiemdziesiąt dziewięćdziesiąt'.split(
    ' ',
  );
/**
 * The index is the hundreds digit; index 10, the thousandth, stands in when that digit is 0.
 */
const HUNDREDS =
  '- setn dwusetn trzechsetn czterechsetn pięćsetn sześćsetn siedemsetn osiemsetn dziewięćsetn tysięczn'.split(' ');

function inflected(stem: string, ending: string): string {
  if (stem === 'trzec') return `${stem}i${ending.replace(/^y/, '')}`;
  // The stem takes an i before e, and y turns into i: "ego" gives "drugiego", "y" gives "drugi",
  // but "a" gives "druga".
  if (stem === 'drug') return `${stem}${ending.replace(/^(?=e)/, 'i').replace(/^y/, 'i')}`;
  return stem + ending;
}

/** Both its tens and its ones are ordinals; the rest stays in figures. */
export function ordinal(number: number, ending: string): string {
  const rest = number % 100;
  const before = number - rest;
  // For 1920 this is "tysiąc 900 ", for 2024 it is "2000 ", and below 100 it is empty.
  const start = before ? `${before >= 1000 && before < 2000 ? `tysiąc ${before % 1000 || ''}` : before} ` : '';
  if (rest === 0) {
    // 1900 gives 9, which leaves 1000 for the thousands: "tysiąc dziewięćsetny". 2000 gives 0 and
    // so 10, the case that has a word of its own.
    const hundreds = (number / 100) % 10 || 10;
    const thousands = number - (hundreds % 10) * 100;
    if (hundreds === 10) return inflected(number === 2000 ? 'dwutysięczn' : HUNDREDS[10]!, ending);
    return `${thousands ? `${thousands === 1000 ? 'tysiąc' : thousands} ` : ''}${inflected(HUNDREDS[hundreds]!, ending)}`;
  }
  if (rest < SMALL.length) return start + inflected(SMALL[rest]!, ending);
  const tens = inflected(TENS[Math.floor(rest / 10)]!, ending);
  return start + tens + (rest % 10 ? ` ${inflected(SMALL[rest % 10]!, ending)}` : '');
}

const IN = /^(?:w|we|na|po|o|przy)$/i;
/**
 * The order counts: "wojnie" has to get "ej" before the general rule for a final e gives it "e".
 */
const BEFORE: Endings = [
  [/(?:ch)$/, 'ych'],
  [/a$/, 'a'],
  [/ę$/, 'ą'],
  [/(?:[ijy]|wojnie|grupie|lidze|rundzie|klasie|edycji)$/, 'ej'],
  [/[oe]$/, 'e'],
  [/em$/, 'ym'],
];

/** "XX wiek", "w XX wieku", "na 2. piętrze". `before` is the word that stands before it. */
export function ordinalBefore(noun: string, number: number, before = ''): string {
  const ending = endingBy(BEFORE, noun) || (noun.endsWith('u') ? 'ego' : 'y');
  // After such a preposition the noun is in the locative: "wieku" alone gives "dwudziestego", "w"
  // before it gives "dwudziestym".
  return ordinal(number, IN.test(before) && /^(?:ego|e)$/.test(ending) ? 'ym' : ending);
}

/**
 * Feminine endings come first, or "Elżbieta" would get "ego" like the genitive "Pawła". A name
 * that fits none, such as "Paweł", falls back to "y".
 */
const BEHIND: Endings = [
  [/(?:eta|yna|ria|nna|ina|iga|część|księga)$/i, 'a'],
  [/(?:ety|yny|rii|nny|iny|igi|części|księgi)$/i, 'ej'],
  [/a$/, 'ego'],
  [/owi$/, 'emu'],
  [/em$/, 'ym'],
];
/** "Jan Paweł II", "Jana Pawła II", "Elżbieta II". */
export const ordinalBehind = (name: string, number: number): string => ordinal(number, endingBy(BEHIND, name) || 'y');
