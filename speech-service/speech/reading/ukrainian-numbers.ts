/*
 * Puts Ukrainian numbers into words that agree with their nouns. Pattern lists pick an ending or
 * form by how the noun ends, and the sayers of east-slavic.ts, set up here with Ukrainian words,
 * build the number. The table in ukrainian.ts calls these functions from its rules, and `large`
 * itself relies on `counted`.
 */
import { counter, decimalSayer, joined, ordinalSayer } from './east-slavic.ts';
import { endingBy, type Endings, ordinalWords } from './ordinals.ts';

/**
 * Split at single blanks, the ten blanks before the last word leave nine empty places, which makes
 * it the twentieth hundred, 2000. They mustn't be collapsed.
 */
const ORDINALS = ordinalWords(
  "перший другий третій четвертий п'ятий шостий сьомий восьмий дев'ятий десятий одинадцятий дванадцятий тринадцятий " +
    "чотирнадцятий п'ятнадцятий шістнадцятий сімнадцятий вісімнадцятий дев'ятнадцятий",
  "двадцятий тридцятий сороковий п'ятдесятий шістдесятий сімдесятий вісімдесятий дев'яностий",
  "сотий двохсотий трьохсотий чотирьохсотий п'ятисотий шестисотий семисотий восьмисотий дев'ятисотий тисячний " +
    '         двотисячний',
);
/** Only the third has them. */
const SOFT: Readonly<Record<string, string>> = {
  а: 'я',
  у: 'ю',
  е: 'є',
  ої: 'ьої',
  ого: 'ього',
  ому: 'ьому',
  им: 'ім',
  их: 'іх',
};

/**
 * Callers name the ending of a hard adjective, such as "ого"; SOFT has its counterpart for
 * "третій", "ього".
 */
export const ordinal = ordinalSayer(ORDINALS, ['третій', SOFT], 'тисяча');

/**
 * Narrow rows stand before wide ones: "року" ends in "у" as well, but needs "ого".
 */
const BEFORE: Endings = [
  [/^(?:року|століття|кварталу|етапу|туру|з'їзду|тому|розділу|місця)$/, 'ого'],
  [/^(?:році|столітті|кварталі|етапі|турі|з'їзді|томі|розділі|місці)$/, 'ому'],
  [/[ое]м$/, 'им'],
  [/(?:роки|[иі]ті|ові)$/, 'і'],
  [/(?:ах|ях|ів|их)$/, 'их'],
  [/(?:ої|[иі])$/, 'ої'],
  [/[ая]$/, 'а'],
  [/[ую]$/, 'у'],
  [/[еєо]$/, 'е'],
];
/** Each of two years or centuries is one. */
const SINGLE: Readonly<Record<string, string>> = {
  роки: 'рік',
  років: 'року',
  роках: 'році',
  століттях: 'столітті',
  світові: 'світова',
  світових: 'світової',
};

/** "XX століття", "II світова", "1941–1945 роки"; "1000 років" are counted. */
export function ordinalBefore(noun: string, number: number, from?: number, joint = '–'): string {
  // A plural without a second number is a quantity, so "1000 років" keeps its figures.
  if (from === undefined) return SINGLE[noun] ? String(number) : ordinal(number, endingBy(BEFORE, noun));
  // With two numbers the singular decides, and both get its ending: "років" counts as "року" and
  // gives "ого" twice.
  const ending = endingBy(BEFORE, SINGLE[noun] ?? noun);
  return joined(ordinal(from, ending), joint, ordinal(number, ending));
}

/**
 * "Катерина" must meet the feminine rows before [ая], which takes a final "а" for a masculine
 * genitive, as in "Данила".
 */
const BEHIND: Endings = [
  [/^том$/i, ''],
  [/(?:нна|ина|вета|ія|глава|частина|книга|сцена|стаття)$/i, 'а'],
  [/(?:нни|ини|вети|ії|глави|частини|книги|сцени|статті)$/i, 'ої'],
  [/[ая]$/, 'ого'],
  [/[ую]$/, 'ому'],
  [/[ое]м$/, 'им'],
];
/** "Данила I", "Катерина II", "розділ IV". */
export function ordinalBehind(noun: string, number: number, joint = '', other?: number): string {
  // "Микола" and "Ілля" are nominatives, though they end like the genitives in BEHIND.
  const ending = /^(?:Микола|Данило|Петро|Михайло|Ілля)$/.test(noun) ? '' : endingBy(BEHIND, noun);
  const said = ordinal(number, ending);
  return other ? joined(said, joint, ordinal(other, ending)) : said;
}

const SUFFIXES: Readonly<Record<string, string>> = {
  а: 'а',
  га: 'а',
  я: 'а',
  го: 'ого',
  му: 'ому',
  м: 'им',
  х: 'их',
  у: 'у',
  гу: 'у',
  ю: 'у',
  ї: 'ої',
};
const GENITIVES: Readonly<Record<number, string>> = { 2: 'двох', 3: 'трьох', 4: 'чотирьох' };

/** "5-й поверх", "2-га", "1990-ті роки". */
export function ordinalWith(number: number, suffix: string): string {
  // "2-х" is the counted "двох". Other numbers go on to SUFFIXES, so "1990-х" gets "их".
  if (suffix === 'х' && GENITIVES[number]) return GENITIVES[number];
  if (/^(?:т?і|ті)$/.test(suffix)) return ordinal(number, 'і');
  if (/^[ет]?е$/.test(suffix)) return ordinal(number, 'е');
  return ordinal(number, SUFFIXES[suffix]);
}

/**
 * The first row keeps words from the wide rows below: "року" would get "одну", "чоловіка" "одна".
 * [^г]ість leaves out "гість", which is masculine.
 */
const ONE: Endings = [
  [/^(?:євро|чоловіка|року|місяця|дня|години|для|коли|тоді|була|.+ся)$/, ''],
  [/(?:..[ая]|[^г]ість|ніч|частина|річ|область|площа)$/, 'одна'],
  [/..[ую]$/, 'одну'],
  [/(?:..(?<!ен|ан|ят|ит|іт|ил|ул)о|[^н]е|ття|ння)$/, 'одне'],
];
const TWO: Endings = [
  [
    /^(?:години|хвилини|секунди|тисячі|гривні|копійки|книги|особи|людини|доньки|сестри|жінки|дівчини|сторінки|частини|глави|тонни|доби|країни|дочки|.+[цс]ії|.+ості)$/,
    'дві',
  ],
];

export const counted = counter(ONE, TWO);

const plural = new Intl.PluralRules('uk');
/**
 * Whole numbers have just these three plural forms in Ukrainian; the fourth, "other", is for
 * fractions.
 */
const THOUSANDS = { one: 'тисяча', few: 'тисячі', many: 'тисяч' };
const MILLIONS = { one: 'мільйон', few: 'мільйони', many: 'мільйонів' };

/** The synthesizer has no plural of thousands, and calls millions so, too. */
export function large(number: number): string {
  const group = (size: number, forms: typeof THOUSANDS) => {
    // The remainder keeps the millions out of the thousands: 2021005 has 2 millions, 21 thousands
    // and 5. From a billion on, the front would be lost, so callers must stay below.
    const many = Math.floor(number / size) % 1000;
    const noun = forms[plural.select(many) as keyof typeof forms];
    if (many === 0) return '';
    // A single thousand is said without its number: 1001 is "тисяча 1".
    return many === 1 ? noun : `${counted(String(many), noun)} ${noun}`;
  };
  return [group(1_000_000, MILLIONS), group(1000, THOUSANDS), number % 1000 || ''].filter(Boolean).join(' ');
}

/**
 * A part and an ending make one word: "десят" and "их" give "десятих".
 */
export const decimal = decimalSayer({
  counted,
  noun: ['година', 'години'],
  whole: ['ціла', 'цілих'],
  parts: ['десят', 'сот', 'тисячн'],
  endings: ['а', 'их'],
});
