import { englishRomans } from './english-romans.ts';
import type { Table } from './table.ts';
import { telephone } from './telephone.ts';
import { atStartToo } from './words.ts';

const MONTHS = 'January February March April May June July August September October November December'.split(' ');

const count = (one: string, other = `${one}s`) => ({ one, other });
const feet = { one: 'foot', other: 'feet' };
const metres = (prefix = '', more = '') => count(`${prefix}meter${more}`, `${prefix}meters${more}`);

/** As it stands before what it pays for: "a $3-million house". */
const MONEY: Readonly<Record<string, string>> = { $: 'dollar', '€': 'euro', '£': 'pound' };

const FRACTIONS: Readonly<Record<string, string>> = { '¼': 'a quarter', '½': 'a half', '¾': 'three quarters' };
const POWERS: Readonly<Record<string, string>> = { 2: ' squared', 3: ' cubed' };

/** What people count by the million, so that "2.1m" has no meters. */
const MILLIONS_OF =
  'people|voters|votes|jobs|homes|households|families|viewers|listeners|readers|users|customers|subscribers|followers|' +
  'members|workers|employees|children|adults|pupils|students|patients|visitors|tourists|passengers|residents|' +
  'citizens|migrants|refugees|copies|downloads|views|doses|tests|cases|deaths|vehicles|cars|birds|barrels|tonnes|tons|years';
/** They also run and swim so many meters. */
const ATHLETES = String.raw`women|men|\p{Lu}\p{Ll}+(?:ans|ons|ese)`;
const TRACKS = '(?:50|60|100|200|400|800)m';
const MORE = 'more|new|extra|additional|fewer|other|young|older|working|registered|British|American|European';
/** Behind these it is a place: "At 2,000m visitors often feel dizzy". */
const PLACES = 'at|above|below|beneath|beyond|within|every|(?:height|depth|distance|altitude|length|width) of';
/** The same, unless there is a decimal: nobody walks to "the 2.1m people". */
const ALSO_PLACES = 'the|from|after';
const notBehind = (words: string) => String.raw`(?<!(?<!\p{L})(?:${atStartToo(words)})\s(?:about\s)?)`;
/** A thousand of them would be a billion. */
const MILLIONS = String.raw`(?<![\d.,])${notBehind(PLACES)}(?:${notBehind(ALSO_PLACES)}\d{1,3}|\d{1,3}\.\d{1,3})`;

/** Also as British papers print them. The voice knows the others without a full stop. */
const TITLES = {
  Capt: 'Captain',
  Col: 'Colonel',
  Gov: 'Governor',
  Lt: 'Lieutenant',
  Mt: 'Mount',
  Ms: 'Miz',
  Prof: 'Professor',
  Rep: 'Representative',
  Rev: 'Reverend',
  Sen: 'Senator',
  Sgt: 'Sergeant',
};

const MONEY_WORDS = 'dollars?|euros?|pounds?|cents?|pence|penny';
/** What follows a number that is neither a code nor a year. */
const COUNTED = String.raw`dollar|euro|pound|yen|feet|miles|degrees|square|hours|\p{Ll}*(?:meter|gram|liter|byte)`;

export const english: Table = {
  times: ' times ',
  monthFirst: true,
  date: (day, month, year) => `${MONTHS[month]} ${day}, ${year}`,
  first: [
    // A dash would be a pause.
    [/(?<=\d)\s?–\s?(?=\d)/g, '-'],
    [/\s?m(?!\p{L})(?<=[$£€]\d[\d.,]{0,12}\s?m)/gu, ' million'],
    [
      /(?<=(?<!\p{L})(?:an?|the|this|that|its|his|her|our|their)\s)([$£€])(\d+(?:[.,]\d+)*)-((?:m|b|tr)illion)(?!\p{L})/giu,
      (_, sign, number, many) => `${number} ${many} ${MONEY[sign!]}`,
    ],
    [/(?<=[$£€]\d[\d.,]{0,12})-(?=(?:m|b|tr)illion(?!\p{L}))/gu, ' '],
    [/(?<=\d\s?)ft\.?\s(?=\d{1,2}\sin(?!\p{L}))/gu, 'feet '],
    [/(?<=feet\s\d{1,2}\s)in(?!\p{L})(?:\.(?=\s\p{Ll}))?/gu, 'inches'],
    ...englishRomans,
    telephone(/(?<![\d.,-])(?:\+\d{1,3}|0\d{2,4})(?:[ -]\d{2,8}){1,4}(?![\d-]|[.,]\d)/g, (group) =>
      Array.from(group).join(' ').replace('+', 'plus'),
    ),
    [/(?<=(?<![\d.,])\d{1,2})\.(?=[0-5]\d\s?[ap]\.?m(?!\p{L}))/gu, ':'],
    // Where a sentence begins, "No 10 people" have none, and "He said No 3 times" and "They voted No 55% to 45%" have none either.
    [
      /(?<=(?:\p{L},|['’]s|World|(?<!\p{L})\p{Ll}{1,20}) )No(?=\s\d)(?!\s\d+(?:%|\s(?:times|minutes|hours|days|weeks|months|years|to\s\d)))/gu,
      'number',
    ],
    [/(?<![\p{L}\p{N}])No(?=\s\d{1,4}(?:$|[.,;:!?)"”’]+(?:\s|$)|['’]s\s|\s(?:said|says|is|was|has)\s))/gmu, 'number'],
    [
      new RegExp(
        String.raw`(${MILLIONS})(?:m|\s?M)(?=\s(?:(?:${MORE})\s)?(?:(?:${MILLIONS_OF})|(?<!${TRACKS}\s)(?:${ATHLETES}))(?![\p{L}'’]))`,
        'gu',
      ),
      '$1 million',
    ],
    [
      /(?<=(?<![\d.,])(\d{1,3}(?:\.\d{1,3})?))in(?![\p{L}\p{N}])/gu,
      (_, number) => (number === '1' ? ' inch' : ' inches'),
    ],
  ],
  readsFractions: true,
  andPart: ' and ',
  power: (raised) => POWERS[raised] ?? ` to the power of ${raised}`,
  minus: 'minus',
  thousands: { thousand: 'thousand' },
  millions: { million: 'million', billion: 'billion', bn: 'billion', trillion: 'trillion', tn: 'trillion' },
  units: {
    $: count('dollar'),
    US$: count('dollar'),
    '€': count('euro'),
    '£': count('pound'),
    '¥': 'yen',
    '°C': count('degree Celsius', 'degrees Celsius'),
    '°F': count('degree Fahrenheit', 'degrees Fahrenheit'),
    '°': count('degree'),
    mm: metres('milli'),
    cm: metres('centi'),
    m: metres(),
    km: metres('kilo'),
    'm²': metres('square '),
    'km²': metres('square kilo'),
    'm/s': metres('', ' per second'),
    'km/h': metres('kilo', ' per hour'),
    mph: count('mile per hour', 'miles per hour'),
    ft: feet,
    'ft.': feet,
    'sq ft': { one: 'square foot', other: 'square feet' },
    g: count('gram'),
    kg: count('kilogram'),
    lb: count('pound'),
    'lb.': count('pound'),
    lbs: count('pound'),
    'lbs.': count('pound'),
    oz: count('ounce'),
    'oz.': count('ounce'),
    L: count('liter'),
    min: count('minute'),
    'min.': count('minute'),
    GB: count('gigabyte'),
    MB: count('megabyte'),
    GHz: 'gigahertz',
  },
  cents: { $: count('cent'), '€': count('cent'), '£': { one: 'penny', other: 'pence' } },
  leading: {
    'Mr. and': 'Mister and',
    'approx.': 'approximately',
    'e. g.': 'for example',
    'i. e.': 'that is',
    'vs.': 'versus',
  },
  beforeNames: {
    'Dr.': 'Doctor',
    'Mr.': 'Mister',
    'Mrs.': 'Missis',
    ...TITLES,
    ...Object.fromEntries(Object.entries(TITLES).map(([title, said]) => [`${title}.`, said])),
  },
  beforeNumbers: { '~': 'about', 'No.': 'number', 'p.': 'page', 'pp.': 'pages', '§': 'section', 'fig.': 'figure' },
  words: { '&c.': 'et cetera', 'Blvd.': 'Boulevard', 'Rd.': 'Road', '½': 'half' },
  last: [
    [/\s?&\s?/g, ' and '],
    [/(?<=\d)[¼½¾](?=(\p{L}?))/gu, (part, letter) => ` and ${FRACTIONS[part!]}${letter && ' '}`],
    // Before letters it would leave the point out.
    [/(?<=(?<![\d.])\d{1,9}\.\d{1,9})(?=\p{L})/gu, ' '],
    // Without commas the voice spells long numbers, as is right for codes.
    [
      new RegExp(
        String.raw`(?<![\p{L}\d.,])\d{5,15}(?=(?:-\d{1,15})?\s(?:${COUNTED}))|(?<![\p{L}\d.,#-]|\d\s)[1-9]\d{1,5}000(?![\p{L}\d-]|[.,]\d)`,
        'gu',
      ),
      (number) => number!.replaceAll(/(?<=\d)(?=(?:\d{3})+$)/g, ','),
    ],
    // It says so itself only between short numbers.
    [
      new RegExp(String.raw`(?<=\d|${MONEY_WORDS})[–-](?=\d[\d.,]{0,15}\s(?:(?:m|b|tr)illion\s)?(?:${COUNTED}))`, 'gu'),
      ' to ',
    ],
  ],
};
