/*
 * Supplies the Spanish words for what a voice misreads: signs, abbreviations, Roman figures, and
 * numbers that change with the noun behind them. `spanish` is a table of data and small functions
 * that a reader applies to a text. Its `first` rules settle clock times and Roman figures while
 * abbreviations still stand. Its `last` rule hands number and noun to `counted` once units are
 * words: "21 h" is "21 horas" by then and becomes "veintiuna horas".
 */
import { fromRoman } from '#shared/utils/from-roman.ts';
import { countingNumbers } from './counted.ts';
import { AFTER_NAME, numberedBy } from './roman.ts';
import type { Table } from './table.ts';
import { END } from './words.ts';

/**
 * `last` joins these with "|" into a pattern, so none may hold a sign that means something there.
 */
const MONTHS = 'enero febrero marzo abril mayo junio julio agosto septiembre octubre noviembre diciembre'.split(' ');

/**
 * Tells the gender by the ending. The lookbehind is anchored with ^, so it exempts its stems as
 * whole words only: "día" and "mapas" count as masculine, though they end in "a" and "as".
 */
const FEMININE =
  /(?:(?<!^(?:dí|map|planet|tem|sistem|problem|program|idiom|clim|poem))as?|ción|ciones|dad|dades|manos?|vez|veces|noches?|mujer(?:es)?|partes?|calles?|clases?|tardes?)$/;
/**
 * The two hyphens fill the places of 0 and 1, so that the index is the hundred: 5 gives
 * "quinientas".
 */
const HUNDREDS =
  '- - doscientas trescientas cuatrocientas quinientas seiscientas setecientas ochocientas novecientas'.split(' ');

/** "Un libro", "veintiuna casas", "doscientas personas". */
function counted(number: number, noun: string): string {
  const isFeminine = FEMININE.test(noun);
  const [hundreds, rest] = [Math.floor(number / 100), number % 100];
  // Before a masculine noun only a final one changes, so 250 stays in figures. 11 passes this
  // line, but comes out as "11" below.
  if (!isFeminine && rest % 10 !== 1) return String(number);
  const one = isFeminine ? 'una' : 'un';
  // Used where the rest ends in 1 and isn't 11: 1 is "un", 21 "veintiún", 31 "30 y un".
  const last = rest === 21 ? `veinti${isFeminine ? 'una' : 'ún'}` : rest > 21 ? `${rest - 1} y ${one}` : one;
  // An empty part falls out before the blank is set: 200 "personas" is just "doscientas", 121
  // "casas" is "ciento veintiuna", and 231 "libros" is "200 30 y un".
  return [
    isFeminine && hundreds > 1 ? HUNDREDS[hundreds] : hundreds === 1 && rest ? 'ciento' : hundreds * 100 || '',
    rest % 10 === 1 && rest !== 11 ? last : rest || '',
  ]
    .filter(Boolean)
    .join(' ');
}

/** The tenth has the last ordinal that people use; the synthesizer knows them by their sign. */
const ordinal = (roman: string, noun: string) => {
  const number = fromRoman(roman);
  // "II" before "Guerra" is "2ª", while "XIII" is past ten and becomes "13". "Isabel" is listed
  // because its ending doesn't tell the gender.
  return number > 10 ? String(number) : `${number}${/(?:a|ción|Isabel)$/.test(noun) ? 'ª' : 'º'}`;
};

const count = (one: string, other = `${one}s`) => ({ one, other });
/**
 * Spanish has the plural form "many" for whole millions, which take "de" before the noun: "1 000
 * 000 de euros".
 */
const money = (one: string, other = `${one}s`) => ({ one, many: `de ${other}`, other });

/**
 * The rule for "s. XX" writes "siglo", a word that numberedBy is given, and so stands before it.
 */
export const spanish: Table = {
  times: ' por ',
  date: (day, month, year) => `${day} de ${MONTHS[month]} de ${year}`,
  first: [
    [/(?<=\d)\.(?=[ºª])/g, ''],
    [/(?<!\d)([13])\.?er(?!\p{L})/gu, (_, number) => (number === '1' ? 'primer' : 'tercer')],
    [/(?<![\d.,:])(\d{1,2})[:.]([0-5]\d)\s?h(?:s|rs|oras)?(?!\p{L})\.?/gu, '$1:$2'],
    [/(?<=(?:las?|hasta|desde)\s\d{1,2})\.(?=[0-5]\d(?!\d))/gi, ':'],
    [
      /(?<!\p{L})([IVX]+)\s(?=(Guerra|República|Congreso|Cumbre|Jornadas|Edición|Concurso|Premio)(?!\p{L}))/gu,
      (_, roman, noun) => `${ordinal(roman!, noun!)} `,
    ],
    [new RegExp(String.raw`(?<!\p{L})[sS]\.${END}?\s?(?=[IVX]+(?!\p{L}))`, 'gu'), 'siglo '],
    numberedBy('siglo|siglos|capítulo|tomo|volumen|acto|título|y|al|Alfonso|León|Pío'),
    [AFTER_NAME, (roman, name) => ordinal(roman!, name!)],
  ],
  fullHour: '',
  andPart: ' y ',
  // The blank in front is needed, as powerReader puts this right behind the digit: "10⁻³" is "10
  // elevado a menos 3".
  power: (raised) => ` elevado a ${raised}`,
  minus: 'menos',
  millions: { 'mill.': 'millones', millón: 'millón', millones: 'millones' },
  units: {
    '€': money('euro'),
    'M€': count('millón de euros', 'millones de euros'),
    $: money('dólar', 'dólares'),
    US$: money('dólar', 'dólares'),
    '£': money('libra'),
    '°C': count('grado'),
    ºC: count('grado'),
    mm: count('milímetro'),
    cm: count('centímetro'),
    m: count('metro'),
    km: count('kilómetro'),
    'm²': count('metro cuadrado', 'metros cuadrados'),
    m2: count('metro cuadrado', 'metros cuadrados'),
    'km²': count('kilómetro cuadrado', 'kilómetros cuadrados'),
    'm³': count('metro cúbico', 'metros cúbicos'),
    'm/s': count('metro por segundo', 'metros por segundo'),
    'km/h': count('kilómetro por hora', 'kilómetros por hora'),
    g: count('gramo'),
    l: count('litro'),
    h: count('hora'),
    min: count('minuto'),
  },
  cents: { '€': count('céntimo'), $: count('centavo'), '£': 'peniques' },
  and: 'con',
  leading: { 'p. ej.': 'por ejemplo', 'aprox.': 'aproximadamente', 'tel.': 'teléfono' },
  beforeNames: {
    'Sr.': 'señor',
    'Sres.': 'señores',
    'Sra.': 'señora',
    'Srta.': 'señorita',
    'D.': 'don',
    'Dña.': 'doña',
    'D.ª': 'doña',
    'Dr.': 'doctor',
    'Dra.': 'doctora',
    'Prof.': 'profesor',
    'Avda.': 'avenida',
    'Av.': 'avenida',
    'c/': 'calle',
    'Sto.': 'santo',
    'Sta.': 'santa',
  },
  beforeNumbers: {
    '~': 'aproximadamente',
    'n.º': 'número',
    nº: 'número',
    'núm.': 'número',
    'p.': 'página',
    'pág.': 'página',
    'págs.': 'páginas',
    'art.': 'artículo',
    'cap.': 'capítulo',
    'fig.': 'figura',
  },
  words: {
    'a. C.': 'antes de Cristo',
    'd. C.': 'después de Cristo',
    'EE. UU.': 'Estados Unidos',
    'a. m.': 'de la mañana',
    'p. m.': 'de la tarde',
    '¼': 'un cuarto',
    '¾': 'tres cuartos',
    '⅓': 'un tercio',
    '⅔': 'dos tercios',
    '½': 'medio',
    '1/2': 'medio',
    '&': 'y',
  },
  last: [
    [
      countingNumbers(String.raw`[2-9]\d\d|\d{0,2}1`, {
        named:
          'el|del|al|capítulo|artículo|página|número|tomo|parte|fase|nivel|grupo|canal|día|apartado|sección|tabla|figura|tipo',
        others: `y|o|a|al|con|de|del|el|en|es|la|las|los|más|mil|para|pero|por|que|se|son|${MONTHS.join('|')}`,
      }),
      (_, number, noun) => counted(Number(number), noun!),
    ],
  ],
};
