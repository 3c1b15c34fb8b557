/*
 * Supplies the Swedish words for signs, abbreviations, dates and ordinals that a voice misreads.
 * `swedish` is the table that a reader applies; its `first` rules go through `ordinal` for days,
 * "3:e" and Roman figures behind names. They build on each other: "3/5 2027" turns into "3 maj
 * 2027", and the next rule finds the day by the month's name. The rule in `last` needs the units
 * written out, since it looks for "krona" and not for "kr".
 */
import { fromRoman } from '#shared/utils/from-roman.ts';
import { cutOrdinal, ordinalWords } from './ordinals.ts';
import { AFTER_NAME, numberedBy } from './roman.ts';
import type { Table } from './table.ts';

const MONTHS = 'januari februari mars april maj juni juli augusti september oktober november december'.split(' ');
/**
 * Three lists: 1 to 19, the tens from 20 to 90, and the hundred. Their order gives the words their
 * numbers, and the blank that ends the first string keeps two words apart.
 */
const ORDINALS = ordinalWords(
  'första andra tredje fjärde femte sjätte sjunde åttonde nionde tionde elfte tolfte trettonde fjortonde femtonde ' +
    'sextonde sjuttonde artonde nittonde',
  'tjugonde trettionde fyrtionde femtionde sextionde sjuttionde åttionde nittionde',
  'hundrade',
);

/**
 * Leaves the front of a larger number in figures and says only its end as an ordinal: a rest of 20
 * with the word "första" gives "20 första". A number that cutOrdinal has nothing for comes back in
 * figures.
 */
function ordinal(number: number): string {
  const { rest = 0, word = String(number) } = cutOrdinal(number, ORDINALS) ?? {};
  // Without a rest the string would begin with a blank, which trim takes away.
  return `${rest || ''} ${word}`.trim();
}

const crowns = { one: 'krona', other: 'kronor' };
/**
 * Takes both forms, as the plural can't be derived: "minut" has "minuter", but "timme" has
 * "timmar". Units with one form for both, such as "meter", are plain strings in the table.
 */
const count = (one: string, other: string) => ({ one, other });

/**
 * "1 mkr" is "1 miljon kronor" after `units` and "en miljon kronor" after `last`. Neuter nouns
 * such as "kilo" and "gram" would need "ett", so they aren't in that rule. "1800-talet" becomes
 * "18 hundratalet".
 */
export const swedish: Table = {
  times: ' gånger ',
  // The day stays a figure here; the rule in `first` that looks for a month behind it makes it an
  // ordinal.
  date: (day, month, year) => `${day} ${MONTHS[month]} ${year}`,
  first: [
    [
      /(?<![\d/])([0-3]?\d)\/(1[0-2]|0?[1-9])(?=\s\d{4}(?!\d))/g,
      (_, day, month) => `${Number(day)} ${MONTHS[Number(month) - 1]}`,
    ],
    [
      new RegExp(
        String.raw`(?<![\d.,:])(\d{1,2})(?=(?:(?:[–-]|\s(?:och|eller|till)\s)\d{1,2})?\s(?:${MONTHS.join('|')})(?!\p{L}))`,
        'gu',
      ),
      (_, day) => ordinal(Number(day)),
    ],
    [/(?<![\d.,])(\d{1,3}):[ae](?!\p{L})/gu, (_, number) => ordinal(Number(number))],
    numberedBy('kapitel|del|akt|klass|typ'),
    [AFTER_NAME, (roman) => `den ${ordinal(fromRoman(roman!))}`],
    [/(?<=(?:klockan|kl\.?)\s\d{1,2})\.(?=[0-5]\d(?!\d))/gi, ':'],
    // The hundreds of a century are counted.
    [/(?<!\d)(1[1-8])00-?(?=tal)/g, '$1 hundra'],
  ],
  andPart: ' och ',
  // Follows the digit directly, hence the blank in front: "10²" is "10 upphöjt till 2".
  power: (raised) => ` upphöjt till ${raised}`,
  minus: 'minus',
  thousands: { tusen: 'tusen' },
  millions: {
    'milj.': count('miljon', 'miljoner'),
    milj: count('miljon', 'miljoner'),
    mn: count('miljon', 'miljoner'),
    miljoner: 'miljoner',
    md: count('miljard', 'miljarder'),
    mdr: count('miljard', 'miljarder'),
    miljarder: 'miljarder',
  },
  units: {
    kr: crowns,
    'kr.': crowns,
    mkr: count('miljon kronor', 'miljoner kronor'),
    '€': 'euro',
    $: 'dollar',
    '£': 'pund',
    '°C': count('grad', 'grader'),
    '°F': count('grad Fahrenheit', 'grader Fahrenheit'),
    '°': count('grad', 'grader'),
    mm: 'millimeter',
    cm: 'centimeter',
    m: 'meter',
    km: 'kilometer',
    'm²': 'kvadratmeter',
    kvm: 'kvadratmeter',
    'km²': 'kvadratkilometer',
    'm³': 'kubikmeter',
    'm/s': 'meter per sekund',
    'km/h': 'kilometer i timmen',
    'km/tim': 'kilometer i timmen',
    g: 'gram',
    kg: 'kilo',
    l: 'liter',
    ha: 'hektar',
    min: count('minut', 'minuter'),
    tim: count('timme', 'timmar'),
  },
  cents: { kr: 'öre', 'kr.': 'öre', '€': 'cent', $: 'cent' },
  leading: {
    'bl. a.': 'bland annat',
    'ca.': 'cirka',
    'd. v. s.': 'det vill säga',
    'dvs.': 'det vill säga',
    'fr. o. m.': 'från och med',
    'p. g. a.': 'på grund av',
    's. k.': 'så kallade',
    't. ex.': 'till exempel',
    't. o. m.': 'till och med',
    'tel.': 'telefon',
  },
  beforeNames: {
    dr: 'doktor',
    'dr.': 'doktor',
    'prof.': 'professor',
    hr: 'herr',
    'hr.': 'herr',
    'S:t': 'Sankt',
    'S:ta': 'Sankta',
  },
  beforeNumbers: {
    '~': 'ungefär',
    'kl.': 'klockan',
    kl: 'klockan',
    nr: 'nummer',
    'nr.': 'nummer',
    's.': 'sidan',
    'sid.': 'sidan',
  },
  words: {
    'e. Kr.': 'efter Kristus',
    'etc.': 'etcetera',
    'f. Kr.': 'före Kristus',
    'm. m.': 'med mera',
    'osv.': 'och så vidare',
    '¼': 'en fjärdedel',
    '¾': 'tre fjärdedelar',
    '⅓': 'en tredjedel',
    '⅔': 'två tredjedelar',
    '½': 'en halv',
    '1/2': 'en halv',
  },
  last: [
    [/(?<![\d.,:])1(?=\s(?:krona|meter|kilometer|liter|minut|timme|grad|dollar|euro|miljon|miljard)(?!\p{L}))/gu, 'en'],
  ],
};
