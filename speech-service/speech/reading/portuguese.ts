/*
 * Holds what is particular to Portuguese for the reading steps. The rules in first bring times
 * into one form with a colon, turn hyphens between numbers into words or spaces, and make figures
 * of Roman numerals, with an ordinal sign up to the tenth where a name or an event calls for it.
 * The rules in last run when units are already words and give numbers the feminine form their noun
 * asks for, which figures alone wouldn't show.
 */
import { fromRoman } from '#shared/utils/from-roman.ts';
import { countingNumbers } from './counted.ts';
import { AFTER_NAME, numberedBy } from './roman.ts';
import type { Table } from './table.ts';
import { END } from './words.ts';

/**
 * January is at index 0. The counting rule in last lists the same names, so that a month isn't
 * treated like a counted noun.
 */
const MONTHS = 'janeiro fevereiro março abril maio junho julho agosto setembro outubro novembro dezembro'.split(' ');

/**
 * Nouns in a or as count as feminine unless the whole word is one of the listed stems with that
 * ending: "casas" is feminine, "dia" and "problemas" are not. The stems are tied to the start of
 * the word, so a longer word that merely ends like one isn't exempt.
 */
const FEMININE =
  /(?:(?<!^(?:di|map|planet|tem|sistem|problem|program|idiom|clim|poem|quilogram))as?|ção|ções|dades?|gens?|mãos?|vez|vezes)$/;
/**
 * The index is the hundreds digit. 0 and 1 only hold their places, since counted chooses between
 * "cento" and "cem" itself.
 */
const HUNDREDS = '- - duzentas trezentas quatrocentas quinhentas seiscentas setecentas oitocentas novecentas'.split(
  ' ',
);

/** "Uma casa", "vinte e duas horas", "duzentas pessoas". */
function counted(number: number, noun: string): string {
  // Masculine forms are what figures are read as anyway, so "22 dias" keeps its 22.
  if (!FEMININE.test(noun)) return String(number);
  const [hundreds, rest] = [Math.floor(number / 100), number % 100];
  // Only "um" and "dois" have a feminine form among the small numbers. 11 and 12 end in the same
  // digits but are words of their own without gender, so they stay in figures.
  const last = rest === 11 || rest === 12 ? undefined : { 1: 'uma', 2: 'duas' }[rest % 10];
  // 22 gives "20 e duas", 2 gives just "duas" and 11 stays "11". A rest of 0 gives an empty text,
  // so that 200 doesn't end in a zero.
  const said = last ? `${rest > 12 ? `${rest - (rest % 10)} e ` : ''}${last}` : String(rest || '');
  // 121 gives "cento" and with the rest "cento e 20 e uma"; 200 gives "duzentas". The table ends
  // at 900, which is enough for the three digits that the rule in last lets through.
  const start = hundreds > 1 ? HUNDREDS[hundreds] : hundreds === 1 ? (rest ? 'cento' : 'cem') : '';
  // Empty parts have to go first, or 22 would begin and 200 would end with a stray "e".
  return [start, said].filter(Boolean).join(' e ');
}

/** The synthesizer knows them by their sign. Beyond the tenth, kings and chapters have plain numbers. */
const ordinal = (roman: string, noun: string) => {
  const number = fromRoman(roman);
  // The sign follows the gender of the name or event: "II Guerra" gives "2ª", "Pedro II" gives
  // "2º" and "Luís XIV" gives "14". Isabel and Beatriz are listed because their endings don't show
  // that they are feminine.
  return number > 10 ? String(number) : `${number}${/(?:a|ção|Isabel|Beatriz)$/.test(noun) ? 'ª' : 'º'}`;
};

/**
 * The plural just adds an s; nouns such as "milhão", or those with an adjective, must bring their
 * own.
 */
const count = (one: string, other = `${one}s`) => ({ one, other });
/**
 * Whole millions take "de" before what they count: "2 milhões de reais", but "2 reais". So many
 * carries the preposition within the form.
 */
const money = (one: string, other = `${one}s`) => ({ one, many: `de ${other}`, other });

/**
 * Several rules in first build on earlier ones. "s. XV" must be "século XV" before numberedBy can
 * make "século 15" of it. That one comes before AFTER_NAME, so "Pio IX" is already "Pio 9" and
 * gets no ordinal sign. "às 10.30" and "10h30" both become "10:30" here, because hours are read
 * only after these rules.
 */
export const portuguese: Table = {
  times: ' vezes ',
  // Only the first of a month is an ordinal: "1º de maio de 2024", but "2 de maio de 2024".
  date: (day, month, year) => `${day === 1 ? '1º' : day} de ${MONTHS[month]} de ${year}`,
  first: [
    [/(?<=\d)\.(?=[ºª])/g, ''],
    [/(?<=(?<!\p{L})(?:às?|ás|as|até|das|pelas)\s\d{1,2})\.(?=[0-5]\d(?!\d))/giu, ':'],
    [/(?<![\d.,:])(\d{1,2})(?::|\s?h\s?)([0-5]\d)(?:\s?(?:h|min)(?!\p{L}))?(?!\d|[.,/-]\d)/gu, '$1:$2'],
    // A hyphen between numbers would be a minus: of a telephone number it is nothing, of all others "to".
    [/(?<=(?<!\d)(?:1\d|20)\d\d)[–-](?=(?:1\d|20)\d\d(?!\d))/g, ' a '],
    [/(?<=\d{4})-(?=\d{4}(?!\d))/g, ' '],
    [/(?<=\d)[–-](?=(?:R\$|US\$|[$€£])\s?\d)/g, ' a '],
    [
      /(?<!\p{L})([IVX]+)\s(?=(Guerra|República|Congresso|Cúpula|Edição|Jornada|Prêmio|Prémio)(?!\p{L}))/gu,
      (_, roman, noun) => `${ordinal(roman!, noun!)} `,
    ],
    [new RegExp(String.raw`(?<!\p{L})[sS](?:éc)?\.${END}?\s?(?=[IVX]+(?!\p{L}))`, 'gu'), 'século '],
    numberedBy('século|séculos|capítulo|tomo|volume|ato|título|e|ao|Leão|Pio'),
    [AFTER_NAME, (roman, name) => ordinal(roman!, name!)],
    [/(?<=(?<![\d-])\d{1,3})[–-](?=\d{1,3}(?![\d-]))/g, ' a '],
  ],
  fullHour: 'h',
  andPart: ' e ',
  power: (raised) => ` elevado a ${raised}`,
  minus: 'menos',
  thousands: { mil: 'mil' },
  millions: {
    mi: count('milhão', 'milhões'),
    milhão: 'milhão',
    milhões: 'milhões',
    bi: count('bilhão', 'bilhões'),
    bilhão: 'bilhão',
    bilhões: 'bilhões',
  },
  units: {
    R$: money('real', 'reais'),
    US$: money('dólar', 'dólares'),
    $: money('dólar', 'dólares'),
    '€': money('euro'),
    '£': money('libra'),
    '°C': count('grau'),
    ºC: count('grau'),
    mm: count('milímetro'),
    cm: count('centímetro'),
    m: count('metro'),
    km: count('quilômetro'),
    'm²': count('metro quadrado', 'metros quadrados'),
    m2: count('metro quadrado', 'metros quadrados'),
    'km²': count('quilômetro quadrado', 'quilômetros quadrados'),
    'm³': count('metro cúbico', 'metros cúbicos'),
    'm/s': count('metro por segundo', 'metros por segundo'),
    'km/h': count('quilômetro por hora', 'quilômetros por hora'),
    g: count('grama'),
    kg: count('quilo'),
    l: count('litro'),
    ha: count('hectare'),
    h: count('hora'),
    min: count('minuto'),
  },
  cents: { R$: count('centavo'), US$: count('centavo'), $: count('centavo'), '€': count('cêntimo') },
  and: 'e',
  leading: { 'p. ex.': 'por exemplo', 'aprox.': 'aproximadamente', 'tel.': 'telefone' },
  beforeNames: {
    'Sr.': 'senhor',
    'Srs.': 'senhores',
    'Sra.': 'senhora',
    'Sr.ª': 'senhora',
    'Srta.': 'senhorita',
    'D.': (name) => (name.endsWith('a') ? 'dona' : 'dom'),
    'Dr.': 'doutor',
    'Dra.': 'doutora',
    'Dr.ª': 'doutora',
    'Prof.': 'professor',
    'Profa.': 'professora',
    'Eng.': 'engenheiro',
    'Av.': 'avenida',
    'R.': 'rua',
    'Sto.': 'santo',
    'Sta.': 'santa',
  },
  beforeNumbers: {
    '~': 'cerca de',
    'n.º': 'número',
    'p.': 'página',
    'pág.': 'página',
    'págs.': 'páginas',
    'art.': 'artigo',
    'cap.': 'capítulo',
    'fig.': 'figura',
  },
  words: { 'a. C.': 'antes de Cristo', 'd. C.': 'depois de Cristo', '1/2': 'meio' },
  last: [
    // The synthesizer would pause.
    [/(?<=(?<!\p{L})[dD])['’](?=\p{Ll})/gu, ''],
    [
      countingNumbers(String.raw`[2-9]\d\d|\d{0,2}[12]`, {
        named:
          'o|do|ao|no|capítulo|artigo|página|número|tomo|parte|fase|nível|grupo|canal|dia|seção|secção|tabela|figura|tipo',
        others: `a|à|ao|as|às|com|da|das|de|do|dos|e|em|mais|mas|mil|na|não|no|o|os|ou|para|por|que|se|${MONTHS.join('|')}`,
      }),
      (_, number, noun) => counted(Number(number), noun!),
    ],
  ],
};
