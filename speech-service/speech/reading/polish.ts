/*
 * Holds what is particular to Polish for the reading steps: patterns with their replacements, and
 * the forms of units and abbreviations. The rules in first run before hours, powers and units are
 * read and turn days, years and Roman figures into ordinals whose endings come from the words
 * around them. Those in last run when units and abbreviations are already words, so they can fit
 * "dwie", "jedna" and "jedno" to nouns that were only signs before.
 */
import { fromRoman } from '#shared/utils/from-roman.ts';
import { countingNumbers } from './counted.ts';
import { ordinal, ordinalBefore, ordinalBehind } from './polish-numbers.ts';
import { ROMAN } from './roman.ts';
import { asWritten, type Table } from './table.ts';
import { openingYear } from './years.ts';

/**
 * In the genitive, as they stand behind a day, with January at index 0. The day rule and the
 * counting rule build their patterns from the same list, so a changed spelling reaches them, too.
 */
const MONTHS =
  'stycznia lutego marca kwietnia maja czerwca lipca sierpnia września października listopada grudnia'.split(' ');

/**
 * Named like the Unicode plural categories. In Polish, one is for 1, few for numbers ending in 2
 * to 4 except 12 to 14, many for the other whole numbers and other for fractions: "metr", "metry",
 * "metrów", "2,5 metra".
 */
const count = (one: string, few: string, many: string, other: string) => ({ one, few, many, other });
/**
 * Fits only nouns that add y, ów and a to an unchanged stem, such as "dolar". Others, such as
 * "grosz" with its plural "grosze", need their four forms written out.
 */
const masculine = (noun: string, more = '') =>
  count(noun + more, `${noun}y${more}`, `${noun}ów${more}`, `${noun}a${more}`);
const metres = (prefix = '', more = '') =>
  count(`${prefix}metr${more}`, `${prefix}metry${more}`, `${prefix}metrów${more}`, `${prefix}metra${more}`);
/**
 * The adjective changes with the noun, so a fixed text behind it, as metres takes for "na
 * sekundę", wouldn't do. The prefix goes before the noun only: "kilometry kwadratowe".
 */
const squares = (prefix = '') =>
  count(
    `${prefix}metr kwadratowy`,
    `${prefix}metry kwadratowe`,
    `${prefix}metrów kwadratowych`,
    `${prefix}metra kwadratowego`,
  );
/**
 * Declined like an adjective, unlike the nouns that masculine can build.
 */
const zlotys = count('złoty', 'złote', 'złotych', 'złotego');
const groszes = count('grosz', 'grosze', 'groszy', 'grosza');
/**
 * Few and other are alike, since both "2 godziny" and "2,5 godziny" have this form. The rule in
 * last that makes "dwie" looks for exactly this spelling, and for those of minutes and seconds:
 * "22 minuty" becomes "20 dwie minuty", while 12 stays in figures.
 */
const hours = count('godzina', 'godziny', 'godzin', 'godziny');
const minutes = count('minuta', 'minuty', 'minut', 'minuty');
const seconds = count('sekunda', 'sekundy', 'sekund', 'sekundy');

/**
 * Keeps a rule from starting inside a larger token: neither the 5 of "3,5" nor the 4 of "A4"
 * counts as a number of its own.
 */
const START = String.raw`(?<![\p{L}\d.,])`;
/**
 * Bare alternatives without a group, so whoever puts them into a pattern has to enclose them.
 */
const AND = 'i|oraz|lub|albo';
/**
 * Has no capturing group, because the replacements take the word before, the number and the noun
 * by their position.
 */
const JOINT = String.raw`(?:\s(?:${AND})\s|\s?[–-]\s?)`;
/** Of two numbers, both belong to the word before the first one and to the noun behind the second one. */
const BEFORE = String.raw`(?<=(?:(?<!\p{L})(\p{L}+)\s(?:[\dXVI]{1,8}\.?${JOINT})?)?)${START}`;
/**
 * Looks past a second number to the noun both share. In "w XIX i XX wieku" the first number finds
 * "wieku" here and the second finds "w" through BEFORE, which gives "w dziewiętnastym i
 * dwudziestym wieku". The noun must be in small letters, so a number that ends a sentence, as in
 * "2. Potem", is no ordinal.
 */
const NOUN = String.raw`(?=(?:${JOINT}[\dXVI]{1,8}\.?)?\s(?!(?:${AND})(?!\p{L}))(\p{Ll}+))`;

/**
 * The order in first matters. "1920 r." must become "1920 roku" before the rule for years, which
 * looks for the full word, can make "tysiąc 900 dwudziestego roku" of it. Roman figures behind a
 * name come before those with a noun behind them, so that "Pawła II" takes its ending from the
 * name and not from the next word. The nouns excluded there, such as "wiek", leave "Początek XX
 * wieku" to the later rule.
 */
export const polish: Table = {
  times: ' razy ',
  // The day stays in figures here, because dates are read before the rules in first: "3 maja" then
  // becomes "trzeciego maja". That rule needs the white space and the month right behind the day.
  date: (day, month, year) => `${day} ${MONTHS[month]} ${year}`,
  yearWord: ['roku', 'r'],
  first: [
    openingYear('W|Od|Do|Po|Przed|Dnia|Latem|Zimą|Wiosną|Jesienią', 'r|w', AND),
    [/(?<=\d{3})\s?r\.(?!\p{L})/gu, ' roku'],
    [/(?<=[XVI])\s?w\.(?!\p{L})/gu, ' wieku'],
    [
      new RegExp(
        String.raw`${START}(\d{1,2})(?=(?:(?:\s(?:do|${AND})\s|[–-])\d{1,2})?\s(?:${MONTHS.join('|')})(?!\p{L}))`,
        'gu',
      ),
      (_, day) => ordinal(Number(day), 'ego'),
    ],
    [
      new RegExp(String.raw`${BEFORE}(\d{3,4})(?=(?:${JOINT}\d{3,4})?\s(rok|roku)(?!\p{L}))`, 'gu'),
      (_, before, year, noun) => ordinalBefore(noun!, Number(year), before),
    ],
    [
      /(?<=(lat|lata|latach)\s(?:\d0\.\s(?:i|oraz)\s)?)(\d0)\./g,
      (_, noun, years) => ordinal(Number(years), noun === 'lata' ? 'e' : 'ych'),
    ],
    [
      new RegExp(String.raw`${BEFORE}(\d{1,3})\.${NOUN}`, 'gu'),
      (_, before, number, noun) => ordinalBefore(noun!, Number(number), before),
    ],
    [
      new RegExp(
        String.raw`(?<=(?<!\p{L})(\p{Lu}\p{Ll}+|rozdział\p{L}*|tom\p{L}*|częś\p{L}+)\s(?:[XVI]{1,7}${JOINT})?)(${ROMAN})(?![\p{L}\d])(?!\s(?:wiek|wojn|kwarta|etap|lig|edycj|miejsc|tur))`,
        'gu',
      ),
      (_, name, roman) => ordinalBehind(name!, fromRoman(roman!)),
    ],
    [
      new RegExp(String.raw`${BEFORE}(${ROMAN})${NOUN}`, 'gu'),
      (_, before, roman, noun) => ordinalBefore(noun!, fromRoman(roman!), before),
    ],
    [/(?<!\p{L})o godz\./giu, 'o godzinie'],
    [/(?<!\p{L})w godz\./giu, 'w godzinach'],
  ],
  andPart: ' i ',
  power: (raised) => ` do potęgi ${raised}`,
  minus: 'minus',
  thousands: { 'tys.': count('tysiąc', 'tysiące', 'tysięcy', 'tysiąca') },
  millions: {
    ...asWritten('milion miliony milionów miliona miliard miliardy miliardów miliarda'),
    mln: masculine('milion'),
    mld: masculine('miliard'),
  },
  units: {
    zł: zlotys,
    gr: groszes,
    '€': 'euro',
    $: masculine('dolar'),
    '£': masculine('funt'),
    '%': 'procent',
    '°C': count('stopień', 'stopnie', 'stopni', 'stopnia'),
    mm: metres('mili'),
    cm: metres('centy'),
    m: metres(),
    km: metres('kilo'),
    'm²': squares(),
    'm kw.': squares(),
    'km²': squares('kilo'),
    'm/s': metres('', ' na sekundę'),
    'km/h': metres('kilo', ' na godzinę'),
    g: masculine('gram'),
    kg: masculine('kilogram'),
    l: masculine('litr'),
    ha: masculine('hektar'),
    'godz.': hours,
    min: minutes,
    'min.': minutes,
    'sek.': seconds,
  },
  cents: { zł: groszes, '€': masculine('cent'), $: masculine('cent') },
  leading: {
    'm. in.': 'między innymi',
    'np.': 'na przykład',
    'ok.': 'około',
    'tj.': 'to jest',
    'tzn.': 'to znaczy',
    'tzw.': 'tak zwany',
    'zob.': 'zobacz',
    'tel.': 'telefon',
  },
  beforeNames: {
    'p.': (name) => (name.endsWith('a') ? 'pani' : 'pan'),
    'dr.': 'doktor',
    'prof.': 'profesor',
    'inż.': 'inżynier',
    'ks.': 'ksiądz',
    'św.': (name) => (name.endsWith('a') ? 'święta' : 'święty'),
    'ul.': 'ulica',
    'na ul.': 'na ulicy',
    'przy ul.': 'przy ulicy',
    'al.': 'aleja',
    'pl.': 'plac',
    'im.': 'imienia',
  },
  beforeNumbers: {
    '~': 'około',
    'godz.': 'godzina',
    'z godz.': 'z godziny',
    'od godz.': 'od godziny',
    'do godz.': 'do godziny',
    nr: 'numer',
    's.': 'strona',
    'na s.': 'na stronie',
    'zobacz s.': 'zobacz stronę',
    'str.': 'strona',
    'na str.': 'na stronie',
    'art.': 'artykuł',
    'w art.': 'w artykule',
    'z art.': 'z artykułu',
    'rys.': 'rysunek',
    'na rys.': 'na rysunku',
    'rozdz.': 'rozdział',
    'w rozdz.': 'w rozdziale',
  },
  words: {
    'itd.': 'i tak dalej',
    'itp.': 'i tym podobne',
    'p. n. e.': 'przed naszą erą',
    'n. e.': 'naszej ery',
    '⅓': 'jedna trzecia',
    '⅔': 'dwie trzecie',
    '½': 'pół',
    '1/2': 'pół',
    '&': 'i',
  },
  last: [
    [
      /(?<![\d.,:–-])(\d*)2(?=\s(?:godziny|minuty|sekundy|osoby|kobiety|książki|strony|części|tony|noce|córki)(?!\p{L}))/gu,
      (found, tens) => (tens?.endsWith('1') ? found : `${tens ? `${tens}0 ` : ''}dwie`),
    ],
    [
      countingNumbers('1', {
        named: 'rozdział|strona|numer|tom|część|artykuł|punkt|grupa|etap|poziom|typ',
        others: `a|i|do|na|o|w|we|z|za|ze|to|jest|się|${MONTHS.join('|')}`,
      }),
      (found, _number, noun) =>
        noun!.endsWith('a') && noun !== 'mężczyzna' ? 'jedna' : /[oe]$/.test(noun!) ? 'jedno' : found,
    ],
  ],
};
