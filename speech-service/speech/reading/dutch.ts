/*
 * Holds what Dutch text needs to be read aloud: rewriting rules for `first`, and the words for
 * units, amounts and abbreviations. `ordinal` serves both figures with an ending, such as "21e",
 * and Roman numbers matched by `AFTER_NAME`. Its word lists are looked up by position, so their
 * order and their placeholders matter.
 */
import { fromRoman } from '#shared/utils/from-roman.ts';
import { AFTER_NAME, numberedBy } from './roman.ts';
import type { Table } from './table.ts';

const MONTHS = 'januari februari maart april mei juni juli augustus september oktober november december'.split(' ');
/**
 * The dash fills place 0, so that each word stands at its own number, up to 19. From 20 on the
 * lookup finds nothing, and `ordinal` puts the word together.
 */
const SMALL = (
  '- eerste tweede derde vierde vijfde zesde zevende achtste negende tiende elfde twaalfde dertiende veertiende ' +
  'vijftiende zestiende zeventiende achttiende negentiende'
).split(' ');
const TENS = '- - twintigste dertigste veertigste vijftigste zestigste zeventigste tachtigste negentigste'.split(' ');
/**
 * The blank in front makes place 0 an empty string, so 20 is plain "twintigste" while 21 is
 * "eenentwintigste".
 */
const ONES = ' eenen tweeën drieën vieren vijfen zesen zevenen achten negenen'.split(' ');

/**
 * Only the last two digits become a word; the hundreds before them stay in figures, as in "100
 * eenentwintigste" for 121.
 */
function ordinal(number: number): string {
  const rest = number % 100;
  // Full hundreds have no rest to name: 100 gives "honderdste" and 200 "2 honderdste".
  if (rest === 0) return `${number > 100 ? `${number / 100} ` : ''}honderdste`;
  return `${number > rest ? `${number - rest} ` : ''}${SMALL[rest] ?? `${ONES[rest % 10]}${TENS[Math.floor(rest / 10)]}`}`;
}

/**
 * In `first`, "10.30 uur" gets its colon, and "str." is written out only as the ending of a word
 * with a number behind it. The Roman numbers of `AFTER_NAME` get an article too, so XIV becomes
 * "de veertiende".
 */
export const dutch: Table = {
  times: ' keer ',
  // `month` counts from zero, as `dateReader` hands it over: "3-4-2020" arrives with month 3 and
  // finds "april".
  date: (day, month, year) => `${day} ${MONTHS[month]} ${year}`,
  first: [
    [/(?<![\d.,:])([012]?\d)\.([0-5]\d)(?=\suur)/g, '$1:$2'],
    [/(?<![\d.,])(\d{1,3})(?:st|d)?e(?!\p{L})/gu, (_, number) => ordinal(Number(number))],
    [/(?<=\p{Ll})str\.(?=\s\d)/gu, 'straat'],
    numberedBy('wereldoorlog|hoofdstuk|deel|akte|klasse|groep|type'),
    [AFTER_NAME, (roman) => `de ${ordinal(fromRoman(roman!))}`],
  ],
  fullHour: 'uur',
  andPart: ' en ',
  power: (raised) => ` tot de macht ${raised}`,
  minus: 'min',
  thousands: { duizend: 'duizend' },
  millions: {
    mln: 'miljoen',
    'mln.': 'miljoen',
    miljoen: 'miljoen',
    mld: 'miljard',
    'mld.': 'miljard',
    miljard: 'miljard',
  },
  units: {
    '€': 'euro',
    $: 'dollar',
    '£': 'pond',
    '°C': 'graden',
    mm: 'millimeter',
    cm: 'centimeter',
    m: 'meter',
    km: 'kilometer',
    'm²': 'vierkante meter',
    m2: 'vierkante meter',
    'km²': 'vierkante kilometer',
    'm³': 'kubieke meter',
    'm/s': 'meter per seconde',
    'km/u': 'kilometer per uur',
    'km/h': 'kilometer per uur',
    g: 'gram',
    kg: 'kilo',
    l: 'liter',
    ha: 'hectare',
    'min.': { one: 'minuut', other: 'minuten' },
    'sec.': { one: 'seconde', other: 'seconden' },
  },
  cents: { '€': 'cent', $: 'cent' },
  leading: {
    'dhr. en': 'de heer en',
    'bijv.': 'bijvoorbeeld',
    'b.v.': 'bijvoorbeeld',
    'ca.': 'circa',
    'd.w.z.': 'dat wil zeggen',
    'i.p.v.': 'in plaats van',
    'm.a.w.': 'met andere woorden',
    'o.a.': 'onder andere',
    't/m': 'tot en met',
    'tel.': 'telefoon',
  },
  beforeNames: {
    'dhr.': 'de heer',
    'mevr.': 'mevrouw',
    'mw.': 'mevrouw',
    'dr.': 'doctor',
    'drs.': 'doctorandus',
    'prof.': 'professor',
    'ir.': 'ingenieur',
    'mr.': 'meester',
    'St.': 'Sint',
  },
  beforeNumbers: {
    '~': 'ongeveer',
    'nr.': 'nummer',
    'blz.': 'bladzijde',
    'p.': 'pagina',
    'art.': 'artikel',
    'afb.': 'afbeelding',
  },
  words: {
    // Their apostrophe would be a pause.
    "zo'n": 'zoon',
    'zo’n': 'zoon',
    'e.d.': 'en dergelijke',
    'enz.': 'enzovoort',
    'etc.': 'et cetera',
    'n. Chr.': 'na Christus',
    'v. Chr.': 'voor Christus',
    '¼': 'een kwart',
    '¾': 'driekwart',
    '⅓': 'een derde',
    '⅔': 'twee derde',
    '½': 'half',
    '1/2': 'half',
    '&': 'en',
  },
};
