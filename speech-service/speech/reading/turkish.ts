/*
 * Supplies the Turkish words for signs, abbreviations, ordinals and endings that a voice misreads.
 * `turkish` is the table that a reader applies, and its `first` rules call `ordinal` for "3." and
 * "II." before a noun. Units are plain strings, as a Turkish noun stays in the singular behind a
 * number.
 */
import { fromRoman } from '#shared/utils/from-roman.ts';
import { cutOrdinal, ordinalWords } from './ordinals.ts';
import { ROMAN } from './roman.ts';
import type { Table } from './table.ts';
import { END } from './words.ts';

const MONTHS = 'Ocak Şubat Mart Nisan Mayıs Haziran Temmuz Ağustos Eylül Ekim Kasım Aralık'.split(' ');
/**
 * The first list ends at ten, because Turkish builds eleven from ten and one, "on birinci". The
 * second holds the tens from 20 to 90.
 */
const ORDINALS = ordinalWords(
  'birinci ikinci üçüncü dördüncü beşinci altıncı yedinci sekizinci dokuzuncu onuncu',
  'yirminci otuzuncu kırkıncı ellinci altmışıncı yetmişinci sekseninci doksanıncı',
  'yüzüncü',
);

/**
 * Only the end of a number becomes a word: a rest of 20 with "birinci" gives "20 birinci". Where
 * cutOrdinal has nothing, the figures stay.
 */
function ordinal(number: number): string {
  const { rest = 0, word = String(number) } = cutOrdinal(number, ORDINALS) ?? {};
  return `${rest || ''} ${word}`.trim();
}

/**
 * The rule for "TL'ye" has to stand before the one that turns apostrophes into hyphens. It also
 * fits the vowels of the ending to "lira": "50 TL'ye" is "50 liraya". "90 km/h" becomes "saatte 90
 * km", whose "km" is left for `units`. END is optional behind a Roman figure's full stop and goes
 * with it, since the sentence runs on.
 */
export const turkish: Table = {
  times: ' çarpı ',
  // `month` is the index: 4 gives "Mayıs".
  date: (day, month, year) => `${day} ${MONTHS[month]} ${year}`,
  first: [
    // What is added to a name or number is one word with it; behind an apostrophe the synthesizer would pause.
    [/(?<=\d)\s?(?:TL|₺)['’](\p{Ll}+)/gu, (_, ending) => ` lira${ending!.replaceAll('e', 'a').replaceAll('i', 'ı')}`],
    [/(?<=[\p{L}\d])['’](?=\p{Ll})/gu, '-'],
    [/(?<=saat(?:i|e|ler)?\s\d{1,2})\.(?=[0-5]\d(?!\d))/gi, ':'],
    // Behind it a sentence would begin with a capital, but for what is always numbered.
    [
      /(?<![\d.,:])(\d{1,3})\.(?=\s(?:\p{Ll}|(?:Dünya|Lig|Bölge|Ordu|Bölüm|Cadde|Sokak|Kat|Levent|Uluslararası|Ulusal)(?!\p{Ll})))/gu,
      (_, number) => ordinal(Number(number)),
    ],
    [new RegExp(String.raw`(?<!\p{L})(${ROMAN})\.${END}?(?=\s\p{L})`, 'gu'), (_, roman) => ordinal(fromRoman(roman!))],
    [/(?<!\d)(\d+(?:,\d+)?)\s?km\/(?:sa?|h)(?!\p{L})/gu, 'saatte $1 km'],
  ],
  fullHour: '',
  andPart: ' tam ',
  // "10⁻²" is "10 üzeri eksi 2", with the word from `minus`.
  power: (raised) => ` üzeri ${raised}`,
  minus: 'eksi',
  thousands: { bin: 'bin' },
  millions: { mn: 'milyon', 'mn.': 'milyon', milyon: 'milyon', mlr: 'milyar', 'mlr.': 'milyar', milyar: 'milyar' },
  units: {
    TL: 'lira',
    '₺': 'lira',
    '€': 'avro',
    $: 'dolar',
    '£': 'sterlin',
    '°C': 'derece',
    mm: 'milimetre',
    cm: 'santimetre',
    m: 'metre',
    km: 'kilometre',
    'm²': 'metrekare',
    m2: 'metrekare',
    'km²': 'kilometrekare',
    'm³': 'metreküp',
    g: 'gram',
    gr: 'gram',
    kg: 'kilo',
    lt: 'litre',
    l: 'litre',
    ha: 'hektar',
    dk: 'dakika',
    'dk.': 'dakika',
    sn: 'saniye',
    'sn.': 'saniye',
    'sa.': 'saat',
  },
  cents: { TL: 'kuruş', '₺': 'kuruş', '€': 'sent', $: 'sent' },
  leading: {
    'Cad.': 'Caddesi',
    'Mah.': 'Mahallesi',
    'Sok.': 'Sokağı',
    'örn.': 'örneğin',
    'bkz.': 'bakınız',
    'yy.': 'yüzyıl',
    'tel.': 'telefon',
  },
  beforeNames: {
    'Av.': 'avukat',
    'Doç.': 'doçent',
    'Dr.': 'doktor',
    'Prof.': 'profesör',
    'Sn.': 'sayın',
    'Hz.': 'hazreti',
  },
  beforeNumbers: {
    '~': 'yaklaşık',
    'no.': 'numara',
    'no:': 'numara',
    's.': 'sayfa',
    'sf.': 'sayfa',
    'M. Ö.': 'milattan önce',
    MÖ: 'milattan önce',
    'M. S.': 'milattan sonra',
    MS: 'milattan sonra',
  },
  words: {
    'vb.': 've benzeri',
    'vs.': 'vesaire',
    '¼': 'çeyrek',
    '¾': 'dörtte üç',
    '⅓': 'üçte bir',
    '⅔': 'üçte iki',
    '½': 'yarım',
    '1/2': 'yarım',
  },
};
