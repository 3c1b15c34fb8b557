/*
 * Chooses the endings of Russian ordinals and the gender of one and two. Lists of patterns map a
 * neighbouring noun to an ending, and the sayers built from the shared Slavic helpers put it to
 * the number. Where two numbers share a noun, both get the same ending.
 */
import { counter, decimalSayer, joined, ordinalSayer } from './east-slavic.ts';
import { endingBy, type Endings, ordinalWords } from './ordinals.ts';

/**
 * The place of a word decides its number. The run of ten spaces leaves nine empty words for 1100
 * to 1900, which ordinalWords skips, so that the last word lands on 2000. Closing the gap would
 * make it 1100.
 */
const ORDINALS = ordinalWords(
  'первый второй третий четвёртый пятый шестой седьмой восьмой девятый десятый одиннадцатый двенадцатый тринадцатый ' +
    'четырнадцатый пятнадцатый шестнадцатый семнадцатый восемнадцатый девятнадцатый',
  'двадцатый тридцатый сороковой пятидесятый шестидесятый семидесятый восьмидесятый девяностый',
  'сотый двухсотый трёхсотый четырёхсотый пятисотый шестисотый семисотый восьмисотый девятисотый тысячный ' +
    '         двухтысячный',
);
/** Only the third has them. */
const SOFT: Readonly<Record<string, string>> = {
  ая: 'ья',
  ую: 'ью',
  ое: 'ье',
  ой: 'ьей',
  ого: 'ьего',
  ому: 'ьему',
  ом: 'ьем',
  ым: 'ьим',
  ые: 'ьи',
  ых: 'ьих',
};

/**
 * Callers pass the endings of a hard adjective, and SOFT exchanges them for the third: "ого"
 * becomes "ьего" for "третьего". An empty ending means the masculine form of the list.
 */
export const ordinal = ordinalSayer(ORDINALS, ['третий', SOFT], 'тысяча');

/**
 * Exact nouns come before bare endings: "века" needs "ого" and not the "ая" of "мировая", and
 * "веке" needs "ом" and not the "ое" of "место". A noun such as "век" fits none and gets the empty
 * ending.
 */
const BEFORE: Endings = [
  [/^(?:год|век|квартал|этап|тур|съезд|том|раздел|акт)(?:а|ов)$/, 'ого'],
  [/(?:столетия|места)$/, 'ого'],
  [/^(?:году|веке|квартале|этапе|туре|съезде|томе|разделе|акте|месте|столетии)$/, 'ом'],
  [/^(?:веку|столетию|кварталу|этапу|туру|съезду|тому|разделу|месту)$/, 'ому'],
  [/[ео]м$/, 'ым'],
  [/(?:годы|ые)$/, 'ые'],
  [/(?:[ая]х|[ыи]х)$/, 'ых'],
  [/[ое]$/, 'ое'],
  [/[ыией]$/, 'ой'],
  [/[ая]$/, 'ая'],
  [/[ую]$/, 'ую'],
];
/** Each of two years or centuries is one. */
const SINGLE: Readonly<Record<string, string>> = {
  годы: 'год',
  годов: 'года',
  годах: 'году',
  века: 'век',
  веков: 'века',
  веках: 'веке',
  столетиях: 'столетии',
  мировые: 'мировая',
  мировых: 'мировой',
};

/** "XX века", "II мировая", "1941–1945 годы". */
export function ordinalBefore(noun: string, number: number, from?: number, joint = '–'): string {
  if (from === undefined) return ordinal(number, endingBy(BEFORE, noun));
  // "Искусство XIX и XX века": one century each.
  const isGenitive = noun === 'века' && /\p{L}/u.test(joint);
  // Words missing from SINGLE lose their plural here: "кварталы" becomes "квартал" and "кварталах"
  // becomes "квартале". Any other noun stays as it is.
  const single =
    SINGLE[noun] ??
    noun.replace(/(?<=^(?:квартал|этап|тур|съезд|том|раздел))(?:ы|ах)$/, (end) => (end === 'ы' ? '' : 'е'));
  // "1941–1945 годы" goes by "год", so both years are masculine singular; "в XIX–XX веках" goes by
  // "веке" and both get "ом".
  const ending = endingBy(BEFORE, isGenitive ? noun : single);
  return joined(ordinal(from, ending), joint, ordinal(number, ending));
}

/**
 * Ends of stems of women's names and of feminine parts of a book, without the last letter, which
 * shows the case.
 */
const QUEENS = '(?:[аи]нн|ин|вет|ори|ари|офи|глав|част|книг|стать|сцен)';
/**
 * Feminine stems come before the general endings: "глава" gets "ая", while "Петра" gets "ого".
 * "Том" stands first because its own last letters look like an instrumental.
 */
const BEHIND: Endings = [
  [/^том$/i, ''],
  [new RegExp(`${QUEENS}[аяь]$`, 'i'), 'ая'],
  [new RegExp(`${QUEENS}(?:[ыией]|ой)$`, 'i'), 'ой'],
  [new RegExp(`${QUEENS}[ую]$`, 'i'), 'ую'],
  [/[ая]$/, 'ого'],
  [/[ую]$/, 'ому'],
  [/[ое]м$/, 'ым'],
  [/е$/, 'ом'],
];
/** "Петра I", "Екатерина II", "глава IV". */
export function ordinalBehind(noun: string, number: number, joint = '', other?: number): string {
  const ending = endingBy(BEHIND, noun);
  const said = ordinal(number, ending);
  return other ? joined(said, joint, ordinal(other, ending)) : said;
}

/**
 * What is written behind a figure is only the tail of the ending: "5-го" stands for "пятого".
 */
const SUFFIXES: Readonly<Record<string, string>> = { я: 'ая', го: 'ого', му: 'ому', м: 'ом', х: 'ых', ю: 'ую' };
const GENITIVES: Readonly<Record<number, string>> = { 2: 'двух', 3: 'трёх', 4: 'четырёх' };

/** "5-й этаж", "на 5-й странице", "1990-е годы". */
export function ordinalWith(number: number, suffix: string, noun: string): string {
  // "2-х" is the genitive of the plain number, "двух", and no ordinal.
  if (suffix === 'х' && GENITIVES[number]) return GENITIVES[number];
  // "5-й этаж" is masculine, but before "странице" the same letter is the end of "пятой".
  if (suffix === 'й') return ordinal(number, /[ыие]$/.test(noun) ? 'ой' : '');
  // Round numbers are decades, "1990-е годы", unless a word such as "января" follows: "20-е
  // января" is a day and gets "ое".
  if (suffix === 'е') return ordinal(number, number % 10 === 0 && !/[ая]$/.test(noun) ? 'ые' : 'ое');
  return ordinal(number, SUFFIXES[suffix]);
}

/**
 * The first match counts, so the exceptions come early: "года" is a genitive, and "мужчина" or
 * "когда" end like feminine nouns without being any. Their empty result equals no match but keeps
 * later patterns from claiming them. The two dots spare words as short as "на".
 */
const ONE: Endings = [
  [/^(?:человека|года|месяца|дня|часа|рубля|доллара|процента|метра|километра|миллиона|миллиарда)$/, 'одного'],
  [/^(?:мужчина|дедушка|дядя|судья|евро|для|когда|тогда|всегда|хотя|.+ся)$/, ''],
  [/(?:..[ая]|[^г]ость|часть|ночь|вещь|дверь|область|площадь|степень|очередь)$/, 'одна'],
  [/..[ую]$/, 'одну'],
  // What was done to people ends alike.
  [/(?:..(?<!ен|ан|ят|ит|ыт|ил|ыл|бл)о|[иьо]е|мя)$/, 'одно'],
];
/**
 * "Книги" gives "две"; the words above it end alike but are masculine or no nouns.
 */
const TWO: Endings = [
  [/^(?:мужчины|дедушки|дяди|судьи|или|при|если|почти|три)$/, ''],
  [/..[ыи]$/, 'две'],
];

export const counted = counter(ONE, TWO);

/**
 * The parts go by the number of decimals, from tenths to thousandths. The noun is feminine so that
 * ONE and TWO yield "одна" for "доля" and "две" for "доли".
 */
export const decimal = decimalSayer({
  counted,
  noun: ['доля', 'доли'],
  whole: ['целая', 'целых'],
  parts: ['десят', 'сот', 'тысячн'],
  endings: ['ая', 'ых'],
});
