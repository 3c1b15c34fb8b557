/*
 * Holds the Vietnamese data for turning written text into words that can be spoken: rewriting
 * rules, units, abbreviations and number names. The rules in `first` build on one another's
 * output, so their order matters. Dates and clock times become phrases with plain digits, and
 * later patterns look for exactly those phrases. Spelling out thousands and millions is left to
 * `last`, because the earlier patterns need the digits.
 */
import { risingRange } from './ranges.ts';
import { numberedBy } from './roman.ts';
import type { Table } from './table.ts';
import { telephone } from './telephone.ts';
import { vietnameseNumbers } from './vietnamese-numbers.ts';

/** "2/9" is a day behind these, but elsewhere two ninths. */
const DATED = 'ngày|sáng|trưa|chiều|tối|đêm|lễ|dịp|nay|qua|mai';

/**
 * With "8h-10h", the hour rule writes "8 giờ-10 giờ", and only then can the dash between two hours
 * become "đến". Likewise "tháng 4/2024" first becomes "tháng 4 năm 2024", then "tháng tư năm
 * 2024". A bare "20/11" is read as a date because 20 is greater than 11, while "2/9" needs a word
 * such as "ngày" before it. Units are plain strings, since one form serves every count, and
 * without `cents` a price keeps its decimals as written.
 */
export const vietnamese: Table = {
  times: ' nhân ',
  // `month` counts from zero, as in a JavaScript `Date`, hence the added one: day 2, month 8, year
  // 1945 gives "2 tháng 9 năm 1945".
  date: (day, month, year) => `${day} tháng ${month + 1} năm ${year}`,
  first: [
    telephone(/(?<![\d,.])0\d{1,3}(?:[ .-]\d{3,4}){2}(?![\d.-]*\d)/g),
    [/(?<=tháng\s)(\d{1,2})[/-](\d{4})(?!\d)/gi, (_, month, year) => `${Number(month)} năm ${year}`],
    [
      new RegExp(
        String.raw`(?<=((?<!\p{L})(?:${DATED})\s\(?)?)(?<![\d/.,-]|(?<!\p{L})(?:số|hẻm|ngõ|ngách|kiệt|nhà|lô)\s)(\d{1,2})\/(1[0-2]|0?[1-9])(?![\d/])`,
        'giu',
      ),
      (found, dated, day, month) =>
        dated || (Number(day) > Number(month) && found !== '24/7') ? `${Number(day)} tháng ${Number(month)}` : found!,
    ],
    // The fourth month and the fourth of anything have an own word.
    [/(?<=(?:tháng|thứ)\s)0?4(?!\d|[.,]\d)/gi, 'tư'],
    [/(?<=thứ\s)1(?!\d|[.,]\d)/gi, 'nhất'],
    [
      /(?<![\d.,:])([012]?\d)\s?(?:[:hg]|giờ\s)([0-5]\d)(?:\s?(?:phút|'|p(?!\p{L})))?(?![\d:]|[.,]\d)/gu,
      (_, hour, minute) => `${Number(hour)} giờ${Number(minute) ? ` ${Number(minute)} phút` : ''}`,
    ],
    [/(?<![\d.,:])([012]?\d)h(?!\p{L})/gu, (_, hour) => `${Number(hour)} giờ`],
    [/(?<=\d giờ(?: \d+ phút)?)\s?[-–]\s?(?=\d+ giờ)/g, ' đến '],
    numberedBy(
      'thế kỷ|chương|quý|phần|tập|thứ|khóa|hồi|cấp|loại|thế chiến|vatican|louis|charles|elizabeth|napoléon|napoleon|phaolô',
    ),
    risingRange('đến'),
    // Titles stand in a row.
    [/(?<=\p{L}S\.)(?=(?:TS|BS|ThS)(?!\p{L}))/gu, ' '],
    [/(?<=\d)o(?=C(?!\p{L}))/gu, '°'],
  ],
  minus: 'âm',
  thousands: { k: 'nghìn', nghìn: 'nghìn', ngàn: 'ngàn' },
  millions: { tr: 'triệu', 'tr.': 'triệu', triệu: 'triệu', tỷ: 'tỷ', tỉ: 'tỉ' },
  units: {
    đ: 'đồng',
    '₫': 'đồng',
    VND: 'đồng',
    VNĐ: 'đồng',
    $: 'đô la',
    US$: 'đô la',
    USD: 'đô la',
    '€': 'ơ rô',
    EUR: 'ơ rô',
    '£': 'bảng',
    '°C': 'độ C',
    ºC: 'độ C',
    '°F': 'độ F',
    '°': 'độ',
    mm: 'mi li mét',
    cm: 'xăng ti mét',
    m: 'mét',
    km: 'ki lô mét',
    'km/h': 'ki lô mét trên giờ',
    'km/giờ': 'ki lô mét trên giờ',
    'm²': 'mét vuông',
    m2: 'mét vuông',
    'km²': 'ki lô mét vuông',
    km2: 'ki lô mét vuông',
    'm³': 'mét khối',
    m3: 'mét khối',
    ha: 'héc ta',
    mg: 'mi li gam',
    g: 'gam',
    kg: 'ki lô gam',
    ml: 'mi li lít',
    l: 'lít',
  },
  beforeNames: {
    'GS.': 'giáo sư',
    'PGS.': 'phó giáo sư',
    'TS.': 'tiến sĩ',
    'ThS.': 'thạc sĩ',
    'BS.': 'bác sĩ',
    'KS.': 'kỹ sư',
    'LS.': 'luật sư',
    'NS.': 'nghệ sĩ',
    GS: 'giáo sư',
    PGS: 'phó giáo sư',
    TS: 'tiến sĩ',
    ThS: 'thạc sĩ',
    BS: 'bác sĩ',
    'TP.': 'thành phố',
    'Tp.': 'thành phố',
    TP: 'thành phố',
    'Q.': 'quận',
    'P.': 'phường',
  },
  beforeNumbers: { 'Q.': 'quận', 'P.': 'phường', 'tr.': 'trang', 'No.': 'số', '~': 'khoảng' },
  words: {
    HCM: 'Hồ Chí Minh',
    TPHCM: 'thành phố Hồ Chí Minh',
    UBND: 'ủy ban nhân dân',
    'v. v.': 'vân vân',
    'v. v...': 'vân vân',
    'v. v…': 'vân vân',
    '½': 'một nửa',
    '1/2': 'một phần hai',
    '1/3': 'một phần ba',
    '2/3': 'hai phần ba',
    '1/4': 'một phần tư',
    '3/4': 'ba phần tư',
  },
  last: [...vietnameseNumbers],
};
