/*
 * Puts German text into words, above all ordinals, whose endings depend on the words around them.
 * `ordinal` builds the stem, `endingOf` picks the ending from the article or the noun's gender,
 * and `readOrdinals` joins both for the two patterns in `ordinals`. Rulers with Roman numbers have
 * a rule of their own, which adds an article. In the exported table, shortened centuries and dates
 * are written out ahead of the ordinals, whose patterns look for the full nouns and month names.
 */
import { fromRoman } from '#shared/utils/from-roman.ts';
import { risingRange } from './ranges.ts';
import { ROMAN } from './roman.ts';
import { asWritten, type Rule, type Table } from './table.ts';
import { atStartToo } from './words.ts';

/**
 * Serves twice: as a list indexed from zero for dates, and joined into the patterns that know an
 * ordinal by the month behind it.
 */
const MONTHS = 'Januar Februar März April Mai Juni Juli August September Oktober November Dezember'.split(' ');
/**
 * Stems that still lack their ending. The first entry is a placeholder, because `ordinal` deals
 * with a rest of zero before it looks here.
 */
const SMALL = (
  '- erst zweit dritt viert fünft sechst siebt acht neunt zehnt elft zwölft dreizehnt vierzehnt fünfzehnt sechzehnt ' +
  'siebzehnt achtzehnt neunzehnt'
).split(' ');
const TENS = '- - zwanzigst dreißigst vierzigst fünfzigst sechzigst siebzigst achtzigst neunzigst'.split(' ');
const ONES = '- einund zweiund dreiund vierund fünfund sechsund siebenund achtund neunund'.split(' ');

/** Without its ending. */
function ordinal(number: number): string {
  const rest = number % 100;
  // Full hundreds keep their count in figures: 300 gives "3 hundertst", 100 just "hundertst".
  if (rest === 0) return `${number > 100 ? `${number / 100} ` : ''}hundertst`;
  // `SMALL` ends at nineteen, so from twenty on the lookup is undefined and the word is put
  // together: 24 is "vierund" and "zwanzigst", 30 has no ones and is "dreißigst" alone.
  const last = SMALL[rest] ?? (rest % 10 ? ONES[rest % 10]! : '') + TENS[Math.floor(rest / 10)]!;
  // 124 becomes "100 vierundzwanzigst", the hundreds staying in figures.
  return `${number > rest ? `${number - rest} ` : ''}${last}`;
}

/**
 * Tested at the end of a noun, so it covers compounds too. The lookbehind takes out nouns in -e
 * that aren't feminine, such as Kunde, Name or Auge. The rule for a single "1" in `last` uses it
 * as well, to choose between "ein" and "eine".
 */
const FEMININE =
  /(?:(?<!Jung|Kolleg|Kund|Nam|End|Gebäud|Gedank|Aug)e|ung|heit|keit|ion|schaft|tät|[lL]iga|ur|Frau|Person|Stadt|Nacht|Hand|mutter|Mutter|Tochter|Schwester)$/;
/**
 * Matches whole words only, unlike `FEMININE`, so a compound must be listed itself, as Halbjahr
 * is.
 */
const NEUTER = /^(?:Jahrhundert|Jahrtausend|Jahr|Kapitel|Halbjahr|Quartal|Mal|Spiel|Tor|Buch|Lebensjahr|Semester)$/;
/**
 * Returns the letter that follows the e of an ending: "erstes Kapitel", "erste Liga", "erster
 * Preis". A noun in neither list counts as masculine.
 */
const genderOf = (noun: string) => (NEUTER.test(noun) ? 's' : FEMININE.test(noun) ? '' : 'r');

/** The ending follows from the word before the ordinal, or from the noun behind it where there is none. */
function endingOf(before: string, noun: string): string {
  // After these the ending is a bare e: "die 3. Runde" gives "dritte".
  if (/^(?:der|die|das|diese[rs]?|jede[rs]?)$/i.test(before)) return 'e';
  // "Ein" shows no gender, and neither does a missing article, so the ordinal has to: "ein 2.
  // Band" gives "zweiter".
  if (/^(?:ein|kein|mein|sein|ihr|unser)$/i.test(before) || !before) return `e${genderOf(noun)}`;
  // What is left are forms such as "am", "dem" or "in der": "am 24. Dezember" gives
  // "vierundzwanzigsten".
  return 'en';
}

/**
 * A preposition with "der" is listed as one piece, ahead of the bare "der". `endingOf` compares
 * the whole piece, so "in der 2. Runde" gets "zweiten" while "der 2. Band" gets "zweite".
 */
const ARTICLES = atStartToo(
  '(?:in|an|auf|bei|mit|nach|seit|von|vor|zu|aus|während) der|der|die|das|dem|den|des|am|im|vom|zum|zur|beim|' +
    '(?:dies|jed|ein|kein|mein|sein|ihr|unser)(?:e[mnrs]?)?',
);
const NUMBERED =
  'Jahrhunderts?|Jahrtausends?|Stock|Stockwerk|Etage|Platz|Auflage|Klasse|Runde|Liga|Bundesliga|Kapitel|Halbjahr|Quartal|' +
  'Spieltag|Geburtstag|Mal|Preis|Teil|Band|Akt|Semester|Weltkrieg|Lesung|Staffel|Folge';
/** With these a sentence begins, so that a number before them has ended one. */
const STARTS =
  'Aber|Als|Am|An|Auch|Auf|Bei|Da|Danach|Dann|Das|Der|Die|Dies|Diese|Doch|Dort|Ein|Eine|Er|Es|Für|Ich|Ihr|Im|In|Mit|Nach|' +
  'Seit|Sie|So|Und|Von|Vor|Wenn|Wer|Wie|Wir|Zu';
/** What stands behind these is a number of theirs, not an ordinal of what follows. */
const NAMED = String.raw`(?:Seiten?|S\.|Kapitel|Kap\.|Nummer|Nr\.|Artikel|Art\.|Absatz|Abs\.|§)\s`;
/**
 * Captures the article, if there is one, as the first group. `readOrdinals` counts on the order
 * article, numbers, noun, so a new group in these patterns would shift its arguments.
 */
const BEFORE = String.raw`(?<![\p{L}\d.,–-]|${NAMED})(?:(${ARTICLES}|ab|bis|seit)\s)?`;

/** "24., 25. und 26." of one noun. */
const NUMBERS = String.raw`(\d{1,3}\.(?:(?:,|\s(?:und|oder|sowie))\s\d{1,3}\.){0,5})\s`;

/**
 * The noun is matched in a lookahead and stays in the text; the closing blank replaces the one the
 * match took. "am 24. und 25. Dezember" has both numbers inflected alike, since they share article
 * and noun.
 */
const readOrdinals = (_: string, before = '', numbers = '', noun = '') =>
  `${before && `${before} `}${numbers.replaceAll(/(\d+)\./g, (_, number) => ordinal(Number(number)) + endingOf(before, noun))} `;
/**
 * The first rule trusts a known noun or month, even with no article. The second takes any other
 * word but demands an article, and gives way where the next word is one that begins a sentence.
 */
const ordinals: readonly Rule[] = [
  [
    new RegExp(
      String.raw`${BEFORE}${NUMBERS}(?=(${MONTHS.join('|')}|${NUMBERED}|bis \d+\. (?:${MONTHS.join('|')}))(?!\p{L}))`,
      'giu',
    ),
    readOrdinals,
  ],
  [
    new RegExp(String.raw`(?<!\p{L})(${ARTICLES})\s${NUMBERS}(?!(?:${STARTS})(?!\p{L}))(?=(\p{L}+))`, 'gu'),
    readOrdinals,
  ],
];

const DATIVE = atStartToo('unter|von|mit|bei|nach|seit|zu|vor');
/** "Ludwig XIV." is one of many, "Kapitel IV." ends a sentence. */
const rulers: Rule = [
  new RegExp(
    String.raw`(?<!(?:Kapitel|Teil|Band|Akt|Klasse|Stufe|Typ|Weltkrieg)\s)` +
      String.raw`(?<=(?:(?<!\p{L})(${DATIVE})\s)?(\p{Lu}\p{Ll}+)\s)(${ROMAN})\.`,
    'gu',
  ),
  (_, preposition, name, roman) => {
    const isQueen = /(?:a|beth|the|trix)$/.test(name!);
    // "Ludwig XIV." gets "der", "von Ludwig XIV." gets "dem" and "Ludwigs XIV." gets "des". The
    // genitive s is tested first, whatever preposition stands before.
    const article = name!.endsWith('s') ? 'des' : preposition ? (isQueen ? 'der' : 'dem') : isQueen ? 'die' : 'der';
    // The ordinal is part of a name, so it gets a capital: "der Vierzehnte".
    const word = ordinal(fromRoman(roman!));
    const ending = name!.endsWith('s') || preposition ? 'en' : 'e';
    return `${article} ${word.charAt(0).toUpperCase()}${word.slice(1)}${ending}`;
  },
];

const feminine = (noun: string) => ({ one: noun, other: `${noun}n` });

export const german: Table = {
  // Every noun has a capital.
  openers: String.raw`(?:${STARTS})(?!\p{L})`,
  times: ' mal ',
  // The day keeps its full stop, because the ordinals' patterns know it by that.
  date: (day, month, year) => `${day}. ${MONTHS[month]} ${year}`,
  first: [
    [/(?<=\d)\.\s?Jh(?:dt|s)?\./g, '. Jahrhundert'],
    // Without its year, a date needs a word before it to be one.
    [
      /(?<=(?:am|vom|bis|zum|ab|seit|den|der)\s)([0-3]?\d)\.\s?(1[0-2]|0?[1-9])\.(?!\d)/g,
      (_, day, month) => `${Number(day)}. ${MONTHS[Number(month) - 1]}`,
    ],
    [new RegExp(String.raw`(?<=\d\.)\s?[–-]\s?(?=\d{1,2}\.\s(?:${MONTHS.join('|')}))`, 'g'), ' bis '],
    ...ordinals,
    rulers,
    [new RegExp(String.raw`(?<!\p{L})(?=[IVX]{2})(${ROMAN})(?![\p{L}\d])`, 'gu'), (roman) => String(fromRoman(roman))],
    [/(?<![\d.,:])([012]?\d)[.:]([0-5]\d)\sUhr/g, (_, hour, minute) => `${Number(hour)} Uhr ${Number(minute) || ''}`],
    [/(?<=\p{L})str\.(?=\s\d)/gu, 'straße'],
    // The synthesizer would name the hyphen. Between blanks a dash parts thoughts.
    risingRange('bis', '[-–]'),
    [new RegExp(String.raw`(?<=${NAMED}\d{1,4})[-–](?=\d)`, 'g'), ' bis '],
  ],
  fullHour: 'Uhr',
  readsFractions: true,
  power: (raised) => ` hoch ${raised}`,
  minus: 'minus',
  thousands: { 'Tsd.': 'tausend' },
  millions: {
    ...asWritten('Million Millionen Milliarde Milliarden'),
    'Mio.': { one: 'Million', other: 'Millionen' },
    'Mrd.': { one: 'Milliarde', other: 'Milliarden' },
  },
  units: {
    '€': 'Euro',
    Euro: 'Euro',
    $: 'Dollar',
    '£': 'Pfund',
    '°C': 'Grad',
    mm: 'Millimeter',
    cm: 'Zentimeter',
    m: 'Meter',
    km: 'Kilometer',
    'm²': 'Quadratmeter',
    qm: 'Quadratmeter',
    'km²': 'Quadratkilometer',
    'm³': 'Kubikmeter',
    'm/s': 'Meter pro Sekunde',
    'km/h': 'Kilometer pro Stunde',
    g: 'Gramm',
    kg: 'Kilogramm',
    t: feminine('Tonne'),
    l: 'Liter',
    ha: 'Hektar',
    'Std.': feminine('Stunde'),
    h: feminine('Stunde'),
    min: feminine('Minute'),
    'Min.': feminine('Minute'),
    'Sek.': feminine('Sekunde'),
    kWh: 'Kilowattstunden',
  },
  cents: { '€': 'Cent', Euro: 'Cent' },
  leading: {
    'bzw.': 'beziehungsweise',
    'ca.': 'circa',
    'd. h.': 'das heißt',
    'evtl.': 'eventuell',
    'ggf.': 'gegebenenfalls',
    'i. d. R.': 'in der Regel',
    'inkl.': 'inklusive',
    'vgl.': 'vergleiche',
    'z. B.': 'zum Beispiel',
    'zzgl.': 'zuzüglich',
  },
  beforeNames: {
    'Dr.': 'Doktor',
    'Dr. h. c.': 'Doktor honoris causa',
    'Prof.': 'Professor',
    'Hr.': 'Herr',
    'Hrn.': 'Herrn',
    'Fr.': 'Frau',
    'St.': 'Sankt',
  },
  beforeNumbers: {
    '~': 'circa',
    'Nr.': 'Nummer',
    'S.': 'Seite',
    's. S.': 'siehe Seite',
    'Abb.': 'Abbildung',
    'Abs.': 'Absatz',
    'Art.': 'Artikel',
    'Bd.': 'Band',
    'Kap.': 'Kapitel',
  },
  words: {
    'etc.': 'et zetera',
    'n. Chr.': 'nach Christus',
    's. o.': 'siehe oben',
    's. u.': 'siehe unten',
    'Str.': 'Straße',
    'Tel.': 'Telefon',
    'u. a.': 'unter anderem',
    'usw.': 'und so weiter',
    'v. Chr.': 'vor Christus',
  },
  last: [
    // The synthesizer would pause.
    [/(?<=\p{Ll})['’](?=s(?!\p{L}))/gu, ''],
    // Of a year the hundreds are counted.
    [
      /(?<![\d.,:/-])(1[1-9])(\d\d)(?=er\b|[^\d.,:/]|[.,:](?!\d)|$)/g,
      (_, hundreds, rest) => `${hundreds} hundert ${Number(rest) || ''}`,
    ],
    // "One" alone is said otherwise than before a noun, unless it numbers what stands before it.
    [/(?<!\p{Lu}\p{L}*\s|[\d.,:–-])1(?=\s(\p{Lu}\p{L}+))/gu, (_, noun) => (FEMININE.test(noun!) ? 'eine' : 'ein')],
  ],
};
