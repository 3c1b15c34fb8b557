/*
 * Puts Korean text into words, and chiefly decides which of the two sets of numbers is said.
 * `native` spells the Korean ones, and `counting` makes rules that use them up to a limit before
 * certain counters. `eachDigit` says figures one by one for telephone numbers and decimals. What
 * no rule claims stays in figures.
 */
import { eastAsian, slashes } from './east-asian.ts';
import type { Rule, Table } from './table.ts';
import { telephone } from './telephone.ts';

/**
 * The short forms used before a counter. The empty first entry lets full tens stand alone: 30 is
 * "서른" and nothing more.
 */
const ONES = ['', '한', '두', '세', '네', '다섯', '여섯', '일곱', '여덟', '아홉'];
const TENS = ['', '열', '스물', '서른', '마흔', '쉰', '예순', '일흔', '여든', '아흔'];

/**
 * Holds for 1 to 99. Twenty has a form of its own only when nothing follows: 20 is "스무", but 21 is
 * "스물한".
 */
const native = (number: number) => (number === 20 ? '스무' : TENS[Math.floor(number / 10)]! + ONES[number % 10]!);

/** What may follow a word that is counted; other letters make it another word. */
const ENDING =
  '(?=이|가|은|는|을|를|의|에|과|와|도|만|으로|로|씩|쯤|경|정도|까지|부터|나|여|당|째|간|반|전|후|중|보다|마다|짜리|인|입|였|[^가-힣]|$)';

/**
 * Serves both `counting` and the rule for neighbouring numbers, so "2~3명" becomes "두세 명". `ENDING`
 * must follow in both, or a counter would be found at the head of a longer word.
 */
const THINGS =
  '시간|명|개|마리|권|잔|곳|가지|배|병|건|달|그루|송이|켤레|벌|척|채|쌍|군데|바퀴|그릇|상자|차례|사람|번째';

/** The native numbers, which count things, hours and years of age; everything else has those from Chinese. */
const counting = (largest: number, counted: string): Rule => [
  new RegExp(String.raw`(?<![\d.,:제-]|제\s|에서\s)([1-9]\d?)\s?(?=(?:${counted})${ENDING})`, 'g'),
  (found, number) => (Number(number) <= largest ? `${native(Number(number))} ` : found!),
];

const DIGITS = '영일이삼사오육칠팔구';
/**
 * Zero comes out as "영"; the telephone rule replaces it with "공", so that "010" is "공일공". Behind a
 * decimal point it stays: 3.14 gives "3 점 일사".
 */
const eachDigit = (number: string) => number.replaceAll(/\d/g, (digit) => DIGITS[Number(digit)]!);

/** Two neighbours are one word. */
const ABOUT = ['', '한두', '두세', '서너', '네다섯', '대여섯'];

/**
 * The brackets are looked at but not taken, so "5일(월)" becomes "5일(월요일)".
 */
const WEEKDAY = /(?<=일\s?\()([월화수목금토일])(?=\))/g;

/**
 * The order in `first` matters. "1번째" must become "첫 번째" before `counting` sees it, as "번째" is
 * among `THINGS` and would give "한 번째". The limits differ by counter: "25명" is above 20 and keeps
 * its figures, while "25살" is within 99 and becomes "스물다섯 살".
 */
export const korean: Table = {
  times: ' 곱하기 ',
  first: [
    // Somebody's years of life look like a telephone number.
    [
      /(?<=\(\s?)(1\d{3})\s?[-–]\s?(?=((?:1\d|20)\d\d)\s?\))/g,
      (found, from, to) => (Number(from) < Number(to) ? `${from}~` : found!),
    ],
    telephone(
      /(?<![\d-])(?:0\d{1,2}-\d{3,4}-\d{4}|1\d{3}-\d{4})(?![\d-])/g,
      (number) => eachDigit(number).replaceAll('영', '공'),
      ' ',
    ),
    [
      new RegExp(String.raw`(?<![\d.,:])([1-5])[~～∼-](\d)(?=(?:${THINGS})${ENDING})`, 'g'),
      (found, one, other) => (Number(other) === Number(one) + 1 ? `${ABOUT[Number(one)]} ` : found!),
    ],
    [
      /(?<![\d.,:])([1-8])[~～∼](\d)(?=[가-힣])/g,
      (found, one, other) => (Number(other) === Number(one) + 1 ? `${one} ${other}` : found!),
    ],
    ...eastAsian({
      // The month is written as a number, so nothing is looked up. These readers go to
      // `eastAsian`; the table has no `date` of its own, and `dateReader` leaves its text alone.
      date: (year, month, day) => `${year}년 ${month}월 ${day}일`,
      day: (month, day) => `${month}월 ${day}일`,
      time: (hour, minute) => `${hour}시${minute ? ` ${minute}분` : ''}`,
      // The whole is said before the part: 1/3 gives "3분의 1".
      fraction: (part, whole) => `${whole}분의 ${part}`,
      to: '에서 ',
    }),
    [/(?<=시\s?)00분/g, ''],
    [/(?<=시\s?)0(?=\d분)/g, ''],
    [WEEKDAY, '$1요일'],
    [/(?<!\d)6월/g, '유월'],
    [/(?<!\d)10월/g, '시월'],
    [/(?<![\d제])1\s?번째/g, '첫 번째'],
    counting(12, '시'),
    counting(20, THINGS),
    counting(99, '살'),
    // Behind a number it is also an age or a rank.
    [
      /(?<=(?:자동차|차량|버스|트럭|택시|비행기|헬기|컴퓨터|카메라|오토바이|자전거)\s)([1-9]|1\d)대/g,
      (_, number) => `${native(Number(number))} 대`,
    ],
    [/([-−－]?(?<![\d.])\d+(?:\.\d+)?)\s?°F/g, '화씨 $1도'],
    [/(?<!\d)[-−－](?=\d+(?:\.\d+)?\s?(?:°C|도))/g, '영하 '],
    [/(?:시속\s?)?(?<![\d.])(\d+(?:\.\d+)?)\s?km\/h/g, '시속 $1km'],
    [/\(주\)/g, '주식회사 '],
    [/(?<![\d:])(\d{1,3}):(\d{1,3})(?![\d:])/g, '$1 대 $2'],
    [/(?<![A-Za-z])No\.?\s?(?=\d)/gi, '넘버 '],
    ...slashes(', ', '슬래시 '),
    [/(?<=^|[\s(])[~～](?=\d)/gm, '약 '],
    [/[~*#・]/g, ' '],
  ],
  andPart: '하고 ',
  power: (raised) => `의 ${raised}제곱`,
  minus: '마이너스',
  thousands: { 천: '천' },
  millions: { 만: '만', 억: '억', 조: '조' },
  units: {
    '%': '퍼센트',
    '₩': '원',
    $: '달러',
    US$: '달러',
    '€': '유로',
    '£': '파운드',
    '¥': '엔',
    '°C': '도',
    '°': '도',
    mm: '밀리미터',
    cm: '센티미터',
    m: '미터',
    km: '킬로미터',
    'm²': '제곱미터',
    m2: '제곱미터',
    'km²': '제곱킬로미터',
    km2: '제곱킬로미터',
    'm³': '세제곱미터',
    m3: '세제곱미터',
    ha: '헥타르',
    mg: '밀리그램',
    g: '그램',
    kg: '킬로그램',
    t: '톤',
    ml: '밀리리터',
    mL: '밀리리터',
    L: '리터',
    kW: '킬로와트',
    kcal: '킬로칼로리',
    MB: '메가바이트',
    GB: '기가바이트',
  },
  beforeNames: { 'Dr.': '닥터', 'Mr.': '미스터', 'Mrs.': '미시즈', 'Ms.': '미즈' },
  last: [
    // Days that made history are written so, too.
    [/(?<=\d)\.(\d+)(?!\d|\s?(?:전쟁|절|운동|민주|혁명|광복))/g, (_, rest) => ` 점 ${eachDigit(rest!)}`],
    [/\s?[&＆]\s?/g, ' 앤드 '],
    [/\s?[+＋]\s?/g, ' 플러스 '],
    [/(?<![=＝])\s?[=＝]\s?(?![=＝])/g, '는 '],
    [/%/g, '퍼센트'],
    [/@/g, ' 앳 '],
    [/\s?±\s?/g, ' 플러스마이너스 '],
  ],
};
