/*
 * Puts Italian text into words, with singular and plural forms for what is counted. `count` and
 * `money` build the forms that `unitReader` in numbers.ts chooses from. `one` finds the article
 * that replaces a lone "1" before a noun, judging by the noun's ending and first sounds. The rules
 * in `first` mend signs that would be misread, and the one in `last` deals with the "1".
 */
import { countingNumbers } from './counted.ts';
import type { Table } from './table.ts';

/**
 * Used twice: indexed from zero by `date`, and joined into the words handed to `countingNumbers`.
 */
const MONTHS = 'gennaio febbraio marzo aprile maggio giugno luglio agosto settembre ottobre novembre dicembre'.split(
  ' ',
);

/**
 * Both forms must be given, as the plural changes the last vowel (ora, ore) and can't be made by
 * adding a letter.
 */
const count = (one: string, other: string) => ({ one, other });
/**
 * `many` is chosen behind whole millions, where the currency needs "di": "3 milioni di euro". A
 * currency that doesn't change, like euro, leaves out the second form.
 */
const money = (one: string, other = one) => ({ one, many: `di ${other}`, other });
/** Before some sounds a single thing keeps its vowel. */
const one = (noun: string) =>
  /(?:[aà]|zione|gione|tà)$/.test(noun) ? 'una' : /^(?:s[^aeiou]|z|gn|ps|y)/i.test(noun) ? 'uno' : 'un';

/**
 * With `cents` and `and`, "12,50 €" becomes "12 euro e 50 centesimi"; the pound has no entry in
 * `cents`, so its sum stays one number. In `last`, the feminine endings are tested before the
 * first sounds: "1 stazione" gives "una", though its "st" alone would call for "uno". The times in
 * `first` change "ore 10.30" to "10:30", so that the full stop isn't taken for part of a number.
 */
export const italian: Table = {
  times: ' per ',
  // The first of a month is an ordinal, the other days are plain numbers: 1/5/2020 gives "primo
  // maggio 2020".
  date: (day, month, year) => `${day === 1 ? 'primo' : day} ${MONTHS[month]} ${year}`,
  first: [
    // Many type the sign of degrees for that of ordinals.
    [/(?<=\d)°(?=\s\p{L})/gu, 'º'],
    [/(?<=(?:ore|alle|dalle|le|fino alle|verso le)\s\d{1,2})\.(?=[0-5]\d(?!\d))/gi, ':'],
    [/(?<=[IVX]\s)sec\./g, 'secolo'],
  ],
  fullHour: '',
  andPart: ' e ',
  power: (raised) => ` elevato a ${raised}`,
  minus: 'meno',
  thousands: { mila: 'mila' },
  millions: {
    mln: count('milione', 'milioni'),
    milione: 'milione',
    milioni: 'milioni',
    mld: count('miliardo', 'miliardi'),
    miliardo: 'miliardo',
    miliardi: 'miliardi',
  },
  units: {
    '€': money('euro'),
    $: money('dollaro', 'dollari'),
    '£': money('sterlina', 'sterline'),
    '°C': count('grado', 'gradi'),
    mm: count('millimetro', 'millimetri'),
    cm: count('centimetro', 'centimetri'),
    m: count('metro', 'metri'),
    km: count('chilometro', 'chilometri'),
    'm²': count('metro quadrato', 'metri quadrati'),
    mq: count('metro quadrato', 'metri quadrati'),
    'km²': count('chilometro quadrato', 'chilometri quadrati'),
    'm³': count('metro cubo', 'metri cubi'),
    'm/s': count('metro al secondo', 'metri al secondo'),
    'km/h': count('chilometro orario', 'chilometri orari'),
    g: count('grammo', 'grammi'),
    kg: count('chilo', 'chili'),
    l: count('litro', 'litri'),
    h: count('ora', 'ore'),
    min: count('minuto', 'minuti'),
  },
  cents: { '€': count('centesimo', 'centesimi'), $: count('centesimo', 'centesimi') },
  and: 'e',
  leading: { 'ad es.': 'ad esempio', 'p. es.': 'per esempio', 'ca.': 'circa', 'tel.': 'telefono' },
  beforeNames: {
    'S.': (name) => (/^(?:Andrea|Luca|Nicola|Mattia)$|[^a]$/.test(name) ? 'san' : 'santa'),
    'sig.': 'signor',
    'sigg.': 'signori',
    'sig.ra': 'signora',
    'sig.na': 'signorina',
    'dott.': 'dottor',
    'dott.ssa': 'dottoressa',
    'prof.': 'professor',
    'prof.ssa': 'professoressa',
    'avv.': 'avvocato',
    'ing.': 'ingegner',
    'on.': 'onorevole',
  },
  beforeNumbers: {
    '~': 'circa',
    'n.': 'numero',
    'nr.': 'numero',
    'p.': 'pagina',
    'pp.': 'pagine',
    'pag.': 'pagina',
    'art.': 'articolo',
    'cap.': 'capitolo',
    'fig.': 'figura',
  },
  words: {
    // Its apostrophe would be a pause.
    "po'": 'pò',
    'po’': 'pò',
    'a. C.': 'avanti Cristo',
    'd. C.': 'dopo Cristo',
    'ecc.': 'eccetera',
    ecc: 'eccetera',
    '1/2': 'mezzo',
    '&': 'e',
  },
  last: [
    [
      countingNumbers('1', {
        named:
          'il|del|al|dal|capitolo|articolo|pagina|numero|tomo|parte|fase|livello|gruppo|canale|giorno|tabella|figura|tipo|serie',
        others: `a|al|con|da|dal|del|di|e|è|ed|il|in|la|le|ma|o|per|più|su|${MONTHS.join('|')}`,
      }),
      (_, _number, noun) => one(noun!),
    ],
  ],
};
