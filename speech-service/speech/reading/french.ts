/*
 * Puts French text into words a voice can say: ordinals, dates, units, prices and abbreviations.
 * `inWords` spells numbers below a hundred, and both `counted` and `ordinal` build on it, leaving
 * whole hundreds in figures in front. `counted` gives a number ending in one its feminine form,
 * while `ordinal` serves Arabic and Roman numbers alike. The exported table ties these to
 * patterns, and one rule in `last` looks for the "ième" that `ordinal` writes.
 */
import { fromRoman } from '#shared/utils/from-roman.ts';
import { countingNumbers } from './counted.ts';
import { numberedBy, ROMAN } from './roman.ts';
import { asWritten, type Table } from './table.ts';

/**
 * Indexed from zero: `dateReader` in numbers.ts takes one off the month before it calls `date`.
 */
const MONTHS = 'janvier février mars avril mai juin juillet août septembre octobre novembre décembre'.split(' ');
/**
 * The index is the number itself, so all twenty entries must stay in order. Ten to nineteen also
 * serve as the second part of the seventies and nineties.
 */
const SMALL = (
  'zéro un deux trois quatre cinq six sept huit neuf dix onze douze treize quatorze quinze seize ' +
  'dix-sept dix-huit dix-neuf'
).split(' ');
/**
 * The first two are placeholders, since numbers below twenty come from `SMALL`. Places seven and
 * nine repeat the tens before them, to which ten to nineteen are added.
 */
const TENS = '- - vingt trente quarante cinquante soixante soixante quatre-vingt quatre-vingt'.split(' ');

/** Below a hundred. */
function inWords(number: number): string {
  const tens = Math.floor(number / 10);
  if (tens < 2) return SMALL[number]!;
  // Seventy and ninety are counted on from the tens before them.
  const rest = (number % 10) + (tens === 7 || tens === 9 ? 10 : 0);
  // Seventy and ninety never get here, as their rest is ten. Eighty comes out as "quatre-vingt"
  // without an s, which `ordinal` needs for "quatre-vingtième".
  if (rest === 0) return TENS[tens]!;
  // 21 gives "vingt et un", and 71 has the rest 11 and gives "soixante et onze". From eighty on
  // the "et" falls away: 81 is "quatre-vingt-un", 91 "quatre-vingt-onze".
  return `${TENS[tens]}${rest % 10 === 1 && tens < 8 ? ' et ' : '-'}${SMALL[rest]}`;
}

/**
 * Either a listed noun or one with a typical feminine ending, which needs at least one letter
 * before it. A noun that fits neither keeps its number in figures.
 */
const FEMININE = new RegExp(
  '^(?:(?:heure|minute|seconde|semaine|année|journée|nuit|page|ligne|fois|personne|femme|fille|dame|sœur|mère|tonne|maison|' +
    'chambre|pièce|porte|table|chaise|place|route|rue|ville|île|langue|lettre|phrase|histoire|chose|idée|partie|classe|école|' +
    'équipe|tête|main|jambe|boîte|bouteille|tasse|carte|image|photo|vidéo|étoile|marche|étape|victoire|entreprise|usine|ferme|' +
    'vache|poule|pomme|part|douzaine|dizaine|centaine|tranche|couche|voix)s?|' +
    '.+(?:[st]ion|ité|ture|ance|ette|euse|trice)s?)$',
);
/** "Une heure", "vingt et une pages", "deux cent une personnes". */
function counted(number: number, noun: string): string {
  const [rest, before] = [number % 100, number - (number % 100)];
  // Numbers that end in "onze" (11, 71, 91) have no feminine form, so they stay in figures like
  // those that don't end in one.
  if (!FEMININE.test(noun) || rest === 71 || rest % 10 !== 1 || rest === 11 || rest === 91) return String(number);
  // The noun decides the form but isn't returned. 201 is parted into 200 and 1 and gives "200
  // une"; 21 has nothing before it and gives "vingt et une".
  return `${before || ''} ${inWords(rest)}e`.trim();
}

const ENDING = '(ers?|i?[eè]res?|res?|nde?s?|(?:i?[eè]m)?es?|ᵉ)';

function ordinal(number: number, ending: string): string {
  // "1er" has no "re" in it, but "1re" and "1ère" have.
  if (number === 1) return ending.includes('re') ? 'première' : 'premier';
  if (ending.startsWith('nd')) return ending.includes('e') ? 'seconde' : 'second';
  const rest = number % 100;
  if (rest === 0) return `${number > 100 ? `${number / 100} ` : ''}centième`;
  // Makes the stem fit for "ième": quatre loses its e, cinq gains a u, neuf turns its f into v.
  // 121 ends as "100 vingt et unième".
  const last = inWords(rest).replace(/e$/, '').replace(/cinq$/, 'cinqu').replace(/neuf$/, 'neuv');
  return `${number > rest ? `${number - rest} ` : ''}${last}ième`;
}

const count = (one: string, other = `${one}s`) => ({ one, other });
/**
 * `many` is the form behind whole millions, as in "3 millions d'euros" or "de dollars";
 * `unitReader` looks it up by the plural rule for a million.
 */
const money = (one: string) => ({ one, many: `${/^[aeiou]/.test(one) ? "d'" : 'de '}${one}s`, other: `${one}s` });
/**
 * Keeps a match from starting or ending inside a word or a longer number. The pattern goes in
 * without a group around it, so alternatives need their own parentheses.
 */
const find = (pattern: string) => new RegExp(String.raw`(?<![\p{L}\d.,])${pattern}(?![\p{L}\d'’])`, 'gu');

/**
 * "XIXe s." takes two steps: a rule in `first` makes it "dix-neuvième s.", and only behind "ième"
 * does `last` turn "s." into "siècle". The hour rule and `fullHour` write a bare "h", which is
 * itself a key in `units`.
 */
export const french: Table = {
  times: ' fois ',
  date: (day, month, year) => `${day === 1 ? 'premier' : day} ${MONTHS[month]} ${year}`,
  first: [
    [
      find(String.raw`(\d{1,2})\s?h\s?([0-5]\d)(?:\s?min)?`),
      (_, hour, minute) => `${hour} h ${Number(minute) ? counted(Number(minute), 'minute') : ''}`,
    ],
    [find(String.raw`(\d{1,3})${ENDING}`), (_, number, ending) => ordinal(Number(number), ending!)],
    // "Vers" is a word.
    [find(`(I(?=[eèr]+r)|${ROMAN}(?!er))${ENDING}`), (_, roman, ending) => ordinal(fromRoman(roman!), ending!)],
    // A single letter is a number only there.
    numberedBy('chapitre|tome|livre|acte|scène|partie|Charles|Henri|Philippe|Georges|Pie'),
    [find(`(?=[IVX]{2})(${ROMAN})`), (roman) => String(fromRoman(roman))],
  ],
  fullHour: 'h',
  andPart: ' et ',
  power: (raised) => ` puissance ${raised}`,
  minus: 'moins',
  millions: asWritten('million millions milliard milliards'),
  units: {
    h: count('heure'),
    min: count('minute'),
    s: count('seconde'),
    m: count('mètre'),
    'm²': count('mètre carré', 'mètres carrés'),
    'km²': count('kilomètre carré', 'kilomètres carrés'),
    'm³': count('mètre cube', 'mètres cubes'),
    'm/s': count('mètre par seconde', 'mètres par seconde'),
    'km/h': count('kilomètre par heure', 'kilomètres par heure'),
    l: count('litre'),
    L: count('litre'),
    ha: count('hectare'),
    '°C': count('degré'),
    '€': money('euro'),
    'M€': count("million d'euros", "millions d'euros"),
    $: money('dollar'),
    '£': money('livre'),
  },
  cents: { '€': count('centime'), $: count('cent'), '£': 'pence' },
  leading: {
    'M. et': 'monsieur et',
    'M. le': 'monsieur le',
    'MM. les': 'messieurs les',
    'c.-à-d.': "c'est-à-dire",
    'p. ex.': 'par exemple',
    'env.': 'environ',
  },
  beforeNames: {
    'M.': 'monsieur',
    'MM.': 'messieurs',
    'Mme.': 'madame',
    Mgr: 'monseigneur',
    Me: 'maître',
    'Dr.': 'docteur',
    'Pr.': 'professeur',
    Ste: 'sainte',
  },
  beforeNumbers: {
    '~': 'environ',
    'n°': 'numéro',
    'n os': 'numéros',
    'p.': 'page',
    'pp.': 'pages',
    '§': 'paragraphe',
    'art.': 'article',
    'chap.': 'chapitre',
    'fig.': 'figure',
  },
  words: {
    '⅓': 'un tiers',
    '⅔': 'deux tiers',
    'av. J.-C.': 'avant Jésus-Christ',
    'apr. J.-C.': 'après Jésus-Christ',
    'J.-C.': 'Jésus-Christ',
    'tél.': 'téléphone',
    // Its full stop would end the sentence.
    'etc.': 'etc',
  },
  last: [
    [/(?<=ième\s)s\./g, 'siècle'],
    [
      countingNumbers(String.raw`\d{0,2}1`, {
        named:
          'le|du|au|chapitre|article|page|numéro|tome|partie|phase|niveau|groupe|canal|ligne|figure|tableau|type|version|' +
          'saison|épisode|série|leçon|étape|question|exercice|zone|catégorie|division|équipe|classe',
        others: 'et|ou|à|de|en|est|sur|par|pour',
      }),
      (_, number, noun) => counted(Number(number), noun!),
    ],
  ],
};
