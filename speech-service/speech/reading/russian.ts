/*
 * Holds what is particular to Russian for the reading steps. The rules in first write out
 * abbreviated years and centuries and then turn days, years, Roman figures and numbers with a
 * suffix into ordinals in the case of the words around them. Units and abbreviations are looked up
 * in the tables after that. The rules in last come when units are already words: they say decimals
 * in full and fit one and two to the gender of the noun.
 */
import { countingNumbers } from './counted.ts';
import { wholeWord, numberedBehind, numberOf, ABBREVIATED_SECONDS } from './east-slavic.ts';
import { ROMAN } from './roman.ts';
import { counted, decimal, ordinal, ordinalBefore, ordinalBehind, ordinalWith } from './russian-numbers.ts';
import { asWritten, type Table } from './table.ts';
import { openingYear, YEARS } from './years.ts';

/**
 * In the genitive, as they stand behind a day, with January at index 0. The day rule builds its
 * pattern from them, so both have to keep the same spelling.
 */
const MONTHS = 'января февраля марта апреля мая июня июля августа сентября октября ноября декабря'.split(' ');

/**
 * Few serves as other, too, because fractions take the same genitive singular as 2 to 4: "2 рубля"
 * and "2,5 рубля".
 */
const count = (one: string, few: string, many: string) => ({ one, few, many, other: few });
/**
 * For nouns that add а and ов to an unchanged stem. What follows the noun stays the same in every
 * form: "градус Фаренгейта", "градусов Фаренгейта". "Рубль" loses its soft sign and "человек" has
 * no ов after 5, so those are written out.
 */
const masculine = (noun: string, more = '') => count(`${noun}${more}`, `${noun}а${more}`, `${noun}ов${more}`);
/**
 * Takes the adjective without its ending. Behind 2 to 4 the noun is singular but the adjective
 * plural, "квадратных метра", so the two can't share one ending.
 */
const measure = (adjective: string, noun: string) =>
  count(`${adjective}ый ${noun}`, `${adjective}ых ${noun}а`, `${adjective}ых ${noun}ов`);
/**
 * Shared by the abbreviation and the sign, so that both are said alike.
 */
const roubles = count('рубль', 'рубля', 'рублей');
/**
 * Serves both as a unit of its own and as the smaller part of a price in roubles.
 */
const kopecks = count('копейка', 'копейки', 'копеек');
const thousands = count('тысяча', 'тысячи', 'тысяч');
/**
 * Feminine, which matters after the units are written out: "2 минуты" ends in ы, and counted makes
 * "две минуты" of it. The same goes for seconds and thousands.
 */
const minutes = count('минута', 'минуты', 'минут');
const seconds = count('секунда', 'секунды', 'секунд');

/**
 * Brings its own white space and one capturing group. The rule for suffixes makes it optional, and
 * a missing noun then counts as an empty text.
 */
const NOUN = String.raw`\s(\p{Script=Cyrillic}+)`;

/** What a day ends with behind some words. */
const DAYS: Readonly<Record<string, string>> = { на: 'ое', по: 'ое', к: 'ому' };
/** Between two numbers that share a noun. */
const AND = 'и|или|[–—-]';
/** Abbreviated years and centuries behind "in". */
const IN: Readonly<Record<string, string>> = { г: ' году', гг: ' годах', в: ' веке', вв: ' веках' };
/**
 * Lists the endings instead of taking any letters, so that "годовщина" isn't read as a year. The
 * whole form is captured, because its ending decides that of the ordinal: "году" gives "ом",
 * "года" gives "ого".
 */
const YEAR = String.raw`год(?:а|у|ом|ов|ы|ах)?`;
/** What is numbered in Roman figures that stand before it. */
const NUMBERED = String.raw`(?:век|столет|квартал|полугод|этап|тур|съезд|групп|степен|мест|миров)\p{L}*`;

/**
 * The order in first matters. "в 1945 г." has to become "году" before the general rule would make
 * "года" of it, and the rules for ordinals need the full word. The Cyrillic Х is exchanged before
 * Roman figures are sought, since ROMAN knows only Latin letters. "К 1945 году" comes before the
 * rule for years, because "году" alone gives "ом" and only the preposition shows that it must be
 * "ому". In the day rule, a day above the second number, or above 31 without one, stays as it was.
 */
export const russian: Table = {
  // A century in the genitive begins no sentence.
  openers: String.raw`(?![XVIХ–-]+\s(?:века|вв?\.|столетия))\p{Lu}`,
  times: ' на ',
  // The day is left in figures, because dates are read before the rules in first: "5 мая" becomes
  // "пятого мая" there, "к 5 мая" becomes "к пятому мая" and "на 5 мая" becomes "на пятое мая".
  date: (day, month, year) => `${day} ${MONTHS[month]} ${year}`,
  yearWord: ['года', 'г'],
  first: [
    openingYear('В|Во|К|С|До|После|На|Летом|Зимой|Весной|Осенью', 'гг?|вв?', AND),
    [
      new RegExp(String.raw`(?<=(?<!\p{L})во?\s(?:${YEARS}\s(?:${AND})\s)?${YEARS})\s?(гг?|вв?)\.(?!\p{L})`, 'giu'),
      (_, noun) => IN[noun!]!,
    ],
    [/(?<=\d{3})\s?г\.\s?р\./g, ' года рождения'],
    [/(?<=\d{3})\s?г\.(?!\p{L})/gu, ' года'],
    [/(?<=\d{3}(?:-е)?)\s?гг\./g, ' годы'],
    [/(?<=\d-х)\s?гг\./g, ' годов'],
    [/(?<=[XVIХ])\s?вв\.(?!\p{L})/gu, ' веков'],
    [/(?<=[XVIХ])\s?в\.(?!\p{L})/gu, ' века'],
    // Many type the Cyrillic letter that looks like the Roman ten.
    [
      new RegExp(String.raw`(?<!\p{L})[XVIХ]+(?=(?:(?:[–-]|\s(?:${AND})\s)[XVIХ]+)?\s(?:век|столет))`, 'gu'),
      (found) => found.replaceAll('Х', 'X'),
    ],
    [
      wholeWord(
        String.raw`(?<=(?:(?<!\p{L})([Нн]а|[Пп]о|[Кк])\s(?:\d{1,2}\s(?:${AND})\s)?)?)` +
          String.raw`(\d{1,2})(?=(?:(?:\s(?:по|${AND})\s|[–-])(\d{1,2}))?\s(?:${MONTHS.join('|')}))`,
      ),
      (found, before = '', day, until = '31') =>
        Number(day) <= Number(until) ? ordinal(Number(day), DAYS[before.toLowerCase()] ?? 'ого') : found!,
    ],
    [wholeWord(String.raw`([Кк])\s(\d{4})\sгод[ау]`), (_, to, year) => `${to} ${ordinal(Number(year), 'ому')} году`],
    [
      wholeWord(
        String.raw`(?:(\d{3,4}|${ROMAN})([–-]|\s(?:${AND})\s))?(\d{3,4}(?=\sгод)|${ROMAN})\s(${YEAR}|${NUMBERED})`,
      ),
      (_, from, joint, to, noun) => `${ordinalBefore(noun!, numberOf(to)!, numberOf(from), joint)} ${noun}`,
    ],
    numberedBehind(String.raw`глав\p{L}+|част\p{L}+|том\p{L}*|раздел\p{L}*`, AND, ordinalBehind),
    [
      wholeWord(String.raw`(\d+)-?(й|я|е|го|му|м|х|ю)(?=(?:${NOUN})?)`),
      (_, number, suffix, noun) => ordinalWith(Number(number), suffix!, noun ?? ''),
    ],
    ABBREVIATED_SECONDS,
    // A time after such a word, elsewhere a full stop parts chapters.
    [/(?<=(?<!\p{L})(?:в|к|до|с|около|после)\s\d{1,2})\.(?=[0-5]\d(?![\d.]))/giu, ':'],
  ],
  andPart: ' и ',
  // Powers are read after the rules in first and before units, so these words never meet the
  // patterns for years and days.
  power: (raised) => ` в степени ${raised}`,
  minus: 'минус',
  thousands: { 'тыс.': thousands, тыс: thousands },
  millions: {
    ...asWritten('миллион миллиона миллионов миллиард миллиарда миллиардов'),
    млн: masculine('миллион'),
    'млн.': masculine('миллион'),
    млрд: masculine('миллиард'),
    'млрд.': masculine('миллиард'),
    трлн: masculine('триллион'),
  },
  units: {
    'руб.': roubles,
    '₽': roubles,
    'коп.': kopecks,
    $: masculine('доллар'),
    '€': 'евро',
    '£': masculine('фунт'),
    '%': masculine('процент'),
    '°C': masculine('градус'),
    '°F': masculine('градус', ' Фаренгейта'),
    '°': masculine('градус'),
    мм: masculine('миллиметр'),
    см: masculine('сантиметр'),
    м: masculine('метр'),
    км: masculine('километр'),
    'м²': measure('квадратн', 'метр'),
    'кв. м': measure('квадратн', 'метр'),
    'км²': measure('квадратн', 'километр'),
    'кв. км': measure('квадратн', 'километр'),
    'м³': measure('кубическ', 'метр'),
    'куб. м': measure('кубическ', 'метр'),
    'км/ч': masculine('километр', ' в час'),
    'м/с': masculine('метр', ' в секунду'),
    г: masculine('грамм'),
    кг: masculine('килограмм'),
    т: count('тонна', 'тонны', 'тонн'),
    л: masculine('литр'),
    га: masculine('гектар'),
    ч: masculine('час'),
    'ч.': masculine('час'),
    мин: minutes,
    'мин.': minutes,
    сек: seconds,
    'сек.': seconds,
    'чел.': count('человек', 'человека', 'человек'),
    'экз.': masculine('экземпляр'),
  },
  cents: { 'руб.': kopecks, '₽': kopecks, $: masculine('цент'), '€': masculine('цент') },
  leading: {
    'т. е.': 'то есть',
    'т. к.': 'так как',
    'т. н.': 'так называемый',
    'напр.': 'например',
    'см.': 'смотри',
  },
  beforeNames: {
    'г-н': 'господин',
    'г-на': 'господина',
    'г-ну': 'господину',
    'г-жа': 'госпожа',
    'г-жи': 'госпожи',
    'г-же': 'госпоже',
    'г-жу': 'госпожу',
    'д-р': 'доктор',
    'проф.': 'профессор',
    'акад.': 'академик',
    'им.': 'имени',
    'г.': 'город',
    'в г.': 'в городе',
    'ул.': 'улица',
    'на ул.': 'на улице',
    'по ул.': 'по улице',
    'пр.': 'проспект',
    'пл.': 'площадь',
    'о.': 'остров',
    'оз.': 'озеро',
    'р.': 'река',
  },
  beforeNumbers: {
    '~': 'около',
    'стр.': 'страница',
    'на стр.': 'на странице',
    'смотри стр.': 'смотри страницу',
    'с.': 'страница',
    'гл.': 'глава',
    'рис.': 'рисунок',
    'п.': 'пункт',
    'ст.': 'статья',
    'д.': 'дом',
    'кв.': 'квартира',
    '№№': 'номера',
    '§': 'параграф',
  },
  words: {
    '½': 'половина',
    '¼': 'четверть',
    '¾': 'три четверти',
    '⅓': 'одна треть',
    '⅔': 'две трети',
    'и т. д.': 'и так далее',
    'и т. п.': 'и тому подобное',
    'и др.': 'и другие',
    'и пр.': 'и прочее',
    'до н. э.': 'до нашей эры',
    'н. э.': 'нашей эры',
    'тел.': 'телефон',
  },
  last: [
    [wholeWord(String.raw`(\d+),(\d{1,2}|\d\d[1-9])`), (_, whole, rest) => decimal(whole!, rest!)],
    [
      countingNumbers(String.raw`\d{0,2}[12]`, {
        named: String.raw`глав\p{L}*|част\p{L}*|том\p{L}*|страниц\p{L}*|номер\p{L}*|групп\p{L}*|квартир\p{L}*|дом\p{L}*|№`,
        others: 'и|а|в|во|на|с|со|к|из|по|от|до|за|не|но|или|для|при',
      }),
      (_, number, noun) => counted(number!, noun!),
    ],
    [/\s?&\s?/g, ' и '],
  ],
};
