/*
 * Supplies the Ukrainian words for signs, abbreviations, dates and numbers that a voice misreads.
 * `ukrainian` is the table that a reader applies to a text. Its `first` rules write out shortened
 * years and centuries and then give the numbers beside them the ending of that noun, through the
 * functions of ukrainian-numbers.ts. Its `last` rules work on nouns that `units` has written out,
 * and make decimals, large numbers, and the ones and twos agree with them.
 */
import { countingNumbers } from './counted.ts';
import { wholeWord, numberedBehind, numberOf, ABBREVIATED_SECONDS } from './east-slavic.ts';
import { ROMAN } from './roman.ts';
import { asWritten, type Table } from './table.ts';
import { counted, decimal, large, ordinal, ordinalBefore, ordinalBehind, ordinalWith } from './ukrainian-numbers.ts';
import { openingYear, YEARS } from './years.ts';

/**
 * In the genitive, as a day asks for. The rule for days in `first` finds its numbers by these
 * forms.
 */
const MONTHS = 'січня лютого березня квітня травня червня липня серпня вересня жовтня листопада грудня'.split(' ');

/**
 * `other` is the form behind a fraction, a genitive singular. For feminine nouns it looks like
 * `few`, hence the default: "3 години" and "2,5 години".
 */
const count = (one: string, few: string, many: string, other = few) => ({ one, few, many, other });
/**
 * Masculine nouns need a fourth form: "метр", "метри", "метрів", and "2,5 метра". `more` goes
 * behind each, as in "кілометрів на годину". It fits only nouns whose stem doesn't change, so
 * "відсоток" is spelled out with `count`.
 */
const masculine = (noun: string, more = '') =>
  count(`${noun}${more}`, `${noun}и${more}`, `${noun}ів${more}`, `${noun}а${more}`);
/**
 * The adjective changes along with the noun and stands before it, which `more` can't do.
 */
const squares = (noun: string) =>
  count(`квадратний ${noun}`, `квадратні ${noun}и`, `квадратних ${noun}ів`, `квадратного ${noun}а`);
const hryvnias = count('гривня', 'гривні', 'гривень');
/**
 * Serves both as a unit of its own, "50 коп.", and as the hundredths of the hryvnia in `cents`.
 */
const kopecks = count('копійка', 'копійки', 'копійок');
/**
 * These forms have to be known to `counted`, too: "тисячі" is in its list for "дві".
 */
const thousands = count('тисяча', 'тисячі', 'тисяч');
const hours = count('година', 'години', 'годин');
const minutes = count('хвилина', 'хвилини', 'хвилин');
const seconds = count('секунда', 'секунди', 'секунд');

/** Abbreviated years and centuries behind "in". */
const IN: Readonly<Record<string, string>> = { р: ' році', рр: ' роках', ст: ' столітті' };
/** Between two numbers that share a noun. */
const AND = 'і|й|та|або|чи|[–—-]';
/**
 * Three stems, because the vowel and the consonant of the word change: "рік", "року", "році".
 */
const YEAR = String.raw`(?:рік|рок\p{L}+|році)`;
/** What is numbered in Roman figures that stand before it. */
const NUMBERED = String.raw`(?:століт|квартал|етап|тур|з.їзд|груп|ступ|місц|світов)\p{L}*`;

/**
 * In `first`, "у 1991 р." must become "році" before the general rule makes "року" of the rest, and
 * both come before the number gets its ending from the noun. Cyrillic Х and І are replaced before
 * ROMAN is looked for. A day is "ого", but "е" behind "на" or "по"; where it exceeds the second
 * number, as in "25 до 3 травня", it stays a figure.
 */
export const ukrainian: Table = {
  // A century in the genitive begins no sentence.
  openers: String.raw`(?![XVIХІ–-]+\s(?:століття|ст\.))\p{Lu}`,
  times: ' на ',
  // Gives "3 травня 2027" for 3, 4 and 2027. The word for the year comes from `yearWord`, and the
  // day becomes an ordinal in `first`.
  date: (day, month, year) => `${day} ${MONTHS[month]} ${year}`,
  yearWord: ['року', 'р'],
  first: [
    openingYear('У|В|З|До|Після|На|Станом на|Влітку|Взимку|Навесні|Восени', 'рр?|ст', AND),
    [
      new RegExp(String.raw`(?<=(?<!\p{L})[ув]\s(?:${YEARS}\s(?:${AND})\s)?${YEARS})\s?(рр?|ст)\.(?!\p{L})`, 'giu'),
      (_, noun) => IN[noun!]!,
    ],
    [/(?<=\d{3})\s?р\.\s?н\./g, ' року народження'],
    [/(?<=\d{3})\s?р\.(?!\p{L})/gu, ' року'],
    [/(?<=\d{3})\s?рр\./g, ' роки'],
    [/(?<=[XVIХІ])\s?ст\.(?!\p{L})/gu, ' століття'],
    // Many type the Cyrillic letters that look like the Roman ones.
    [
      new RegExp(String.raw`(?<!\p{L})[XVIХІ]+(?=(?:(?:[–-]|\s(?:${AND})\s)[XVIХІ]+)?\sстоліт)`, 'gu'),
      (found) => found.replaceAll('Х', 'X').replaceAll('І', 'I'),
    ],
    [
      wholeWord(
        String.raw`(?<=(?:(?<!\p{L})([Нн]а|[Пп]о)\s(?:\d{1,2}\s(?:${AND})\s)?)?)` +
          String.raw`(\d{1,2})(?=(?:(?:\s(?:по|до|${AND})\s|[–-])(\d{1,2}))?\s(?:${MONTHS.join('|')}))`,
      ),
      (found, before, day, until = '31') =>
        Number(day) <= Number(until) ? ordinal(Number(day), before ? 'е' : 'ого') : found!,
    ],
    [
      wholeWord(
        String.raw`(?:(\d{3,4}|${ROMAN})([–-]|\s(?:${AND})\s))?` +
          String.raw`(\d{3,4}(?=\s(?:рік|рок|році))|${ROMAN})\s(${YEAR}|${NUMBERED})`,
      ),
      (_, from, joint, to, noun) => `${ordinalBefore(noun!, numberOf(to)!, numberOf(from), joint)} ${noun}`,
    ],
    numberedBehind(String.raw`глав\p{L}+|частин\p{L}+|том\p{L}*|розділ\p{L}*`, AND, ordinalBehind),
    [
      wholeWord(String.raw`(\d+)-?(й|г?а|я|т?є|т?е|го|му|м|х|г?у|ю|т?і|ї)`),
      (_, number, suffix) => ordinalWith(Number(number), suffix!),
    ],
    ABBREVIATED_SECONDS,
    // The synthesizer would name the hyphen as a minus, and the colon, too.
    [/(?<=\d)-(?=\d)(?![\d.,]{1,12}\s?=)/g, '–'],
    [/(?<![\d:.,])([012]?\d)[:.]([0-5]\d)(?![\d:.]|,\d)(?=(\s(?:год|ранку|вечора))?)/g, '$1 $2'],
  ],
  andPart: ' і ',
  // "10⁻³" is "10 у степені мінус 3". Further down, the key "дивіться с." counts on `leading`
  // having written out "див." before. In `last`, `large` leaves the end of 1001 as a figure,
  // "тисяча 1", for the counting rule behind it. The apostrophes come at the very end, so that
  // they also cover the words that these rules insert.
  power: (raised) => ` у степені ${raised}`,
  minus: 'мінус',
  thousands: { 'тис.': thousands, тис: thousands },
  millions: {
    ...asWritten('мільйон мільйони мільйонів мільйона мільярд мільярди мільярдів мільярда'),
    млн: masculine('мільйон'),
    'млн.': masculine('мільйон'),
    млрд: masculine('мільярд'),
    'млрд.': masculine('мільярд'),
  },
  units: {
    грн: hryvnias,
    'грн.': hryvnias,
    '₴': hryvnias,
    'коп.': kopecks,
    $: masculine('долар'),
    '€': 'євро',
    '£': masculine('фунт'),
    '%': count('відсоток', 'відсотки', 'відсотків', 'відсотка'),
    '°C': masculine('градус'),
    '°F': masculine('градус', ' за Фаренгейтом'),
    '°': masculine('градус'),
    мм: masculine('міліметр'),
    см: masculine('сантиметр'),
    м: masculine('метр'),
    км: masculine('кілометр'),
    'м²': squares('метр'),
    'кв. м': squares('метр'),
    'км²': squares('кілометр'),
    'кв. км': squares('кілометр'),
    'км/год': masculine('кілометр', ' на годину'),
    'м/с': masculine('метр', ' на секунду'),
    г: masculine('грам'),
    кг: masculine('кілограм'),
    т: count('тонна', 'тонни', 'тонн'),
    л: masculine('літр'),
    га: masculine('гектар'),
    год: hours,
    'год.': hours,
    хв: minutes,
    'хв.': minutes,
    сек: seconds,
    'сек.': seconds,
  },
  cents: { грн: kopecks, 'грн.': kopecks, '₴': kopecks, $: masculine('цент'), '€': masculine('цент') },
  leading: { 'т. зв.': 'так званий', 'напр.': 'наприклад', 'див.': 'дивіться', 'тел.': 'телефон' },
  beforeNames: {
    'п.': (name) => (/[ая]$/.test(name) ? 'пані' : 'пан'),
    'д-р': 'доктор',
    'проф.': 'професор',
    'акад.': 'академік',
    'ім.': 'імені',
    'м.': 'місто',
    'у м.': 'у місті',
    'в м.': 'в місті',
    'вул.': 'вулиця',
    'на вул.': 'на вулиці',
    'по вул.': 'по вулиці',
    'просп.': 'проспект',
    'пл.': 'площа',
  },
  beforeNumbers: {
    '~': 'приблизно',
    '№': 'номер',
    '№№': 'номери',
    'с.': 'сторінка',
    'стор.': 'сторінка',
    'на с.': 'на сторінці',
    'дивіться с.': 'дивіться сторінку',
    'розд.': 'розділ',
    'рис.': 'рисунок',
    'п.': 'пункт',
    'ст.': 'стаття',
    'буд.': 'будинок',
    'кв.': 'квартира',
    '§': 'параграф',
  },
  words: {
    'і т. д.': 'і так далі',
    'і т. п.': 'і таке подібне',
    'та ін.': 'та інші',
    'до н. е.': 'до нашої ери',
    'н. е.': 'нашої ери',
    '&': 'і',
    '¼': 'чверть',
    '¾': 'три чверті',
    '⅓': 'одна третина',
    '⅔': 'дві третини',
    '½': 'половина',
  },
  last: [
    [wholeWord(String.raw`(\d+),(\d{1,2}|\d\d[1-9])`), (_, whole, rest) => decimal(whole!, rest!)],
    [
      /(?<![\d.,])(?:[1-9]\d{3,8}|[1-9]\d{0,2}(?:\.\d{3}){1,2})(?![\d.,]\d|\d)/g,
      (number) => large(Number(number.replaceAll('.', ''))),
    ],
    [
      countingNumbers(String.raw`\d{0,2}[12]`, {
        named: String.raw`глав\p{L}*|частин\p{L}*|том\p{L}*|сторін\p{L}*|номер\p{L}*|груп\p{L}*|квартир\p{L}*|будин\p{L}*|розділ\p{L}*`,
        others: 'і|й|а|в|у|на|з|із|до|за|не|але|або|для|при',
      }),
      (_, number, noun) => counted(number!, noun!),
    ],
    // Any other apostrophe would be heard as the end of a quotation.
    [/(?<=\p{L})['’](?=\p{L})/gu, 'ʼ'],
  ],
};
