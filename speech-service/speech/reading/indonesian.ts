/*
 * Puts Indonesian text into words. The nouns here have one form for every number, so units and
 * magnitudes are plain strings, and most of the work lies in telling apart what the same signs can
 * mean: a stroke in a date or a fraction, a full stop in a time or a sum, a hyphen in a telephone
 * number or a span. `first` settles these by the words and figures around them, with `time` shared
 * by three of its patterns. `last` spells out abbreviations and replaces strokes that are left
 * before words or years.
 */
import { risingRange } from './ranges.ts';
import { numberedBy } from './roman.ts';
import type { Table } from './table.ts';
import { telephone } from './telephone.ts';

/**
 * Indexed from zero, so the rule for dates without a year takes one off the month it finds.
 */
const MONTHS = 'Januari Februari Maret April Mei Juni Juli Agustus September Oktober November Desember'.split(' ');
/**
 * Without a year, "1/2" may be a date or a half, which `words` reads as "setengah". It is taken
 * for a date only behind "tanggal" or one of these days: "Senin (5/3)" gives "Senin (5 Maret)".
 */
const DAYS = 'Senin|Selasa|Rabu|Kamis|Jumat|Sabtu|Minggu';
/**
 * Short forms that count behind "Rp": "Rp 5 M" becomes "5 miliar rupiah". The single letters M and
 * T are missing from `millions` and so have no such meaning there. A magnitude already written out
 * isn't found here and is kept as it stands.
 */
const MANY: Readonly<Record<string, string>> = { rb: 'ribu', jt: 'juta', M: 'miliar', T: 'triliun' };

/** They have vowels, but are no words. */
const SPELT = 'APBD|APBN|ASN|BI|BUMD|BUMN|DKI|IHSG|IKN|KPU|KUHP|MA|MUI|OJK|PSSI|RI|SMA|TNI|TVRI|UI|UMKM|UU';

/** The synthesizer says nothing between both, as people do. */
const time = (_: string, hour?: string, minute?: string) => `${Number(hour)}${minute === '00' ? '' : `:${minute}`}`;

/**
 * Some rules in `first` depend on their place. A span of times needs the minutes on both sides, so
 * it stands before the `time` rules, which shorten "08:00" to "8". The hundredths of a price go
 * before the price itself is read: "Rp 5.000,00" loses ",00" and then becomes "5.000 rupiah".
 */
export const indonesian: Table = {
  times: ' kali ',
  // `month` counts from zero: 17/8/1945 arrives as 17, 7 and 1945 and gives "17 Agustus 1945".
  date: (day, month, year) => `${day} ${MONTHS[month]} ${year}`,
  first: [
    telephone(/(?<![\d,.])0\d{2,3}-\d{3,8}(?:-\d{3,4})?(?![\d-])/g),
    [
      new RegExp(String.raw`(?<=(?:tanggal|${DAYS}),?\s\(?)(\d{1,2})\/(1[0-2]|0?[1-9])(?![\d/])`, 'gi'),
      (_, day, month) => `${Number(day)} ${MONTHS[Number(month) - 1]}`,
    ],
    [/(?<=\d:\d\d)\s?[-–]\s?(?=\d{1,2}:\d\d)/g, ' sampai '],
    [/(?<=(?:pukul|jam)\s)([012]?\d)[.:]([0-5]\d)(?![\d:])/gi, time],
    [/(?<![\d.,:])([012]?\d)[.:]([0-5]\d)(?=\s(?:WIB|WITA|WIT)(?!\p{L}))/gu, time],
    [/(?<![\d.,:])([012]?\d):([0-5]\d)(?![\d:])/g, time],
    // Its hundredths are mostly noughts or a dash.
    [/,(?<=Rp\.?\s?\d[\d.]*,)(?:00(?!\d)|-+)/g, ''],
    [
      /(?<!\p{L})Rp\.?\s?(\d+(?:[.,]\d+)*(?:[-–]\d+(?:[.,]\d+)*)?)(?:\s?(ribu|rb|juta|jt|miliar|triliun|M|T)(?!\p{L}))?/gu,
      (_, number, many = '') => [number, MANY[many] ?? many, 'rupiah'].filter(Boolean).join(' '),
    ],
    numberedBy('abad|bab|triwulan|kuartal|jilid|kelas|pasal|tahap|dunia|hamengkubuwono|pakubuwono'),
    risingRange('sampai'),
    // A word that stands twice.
    [/(?<![\p{L}\d-])(\p{L}{3,})2(?![\p{L}\d])/gu, '$1-$1'],
  ],
  andPart: ' ',
  power: (raised) => ` pangkat ${raised}`,
  minus: 'minus',
  millions: { ribu: 'ribu', juta: 'juta', jt: 'juta', miliar: 'miliar', triliun: 'triliun' },
  units: {
    $: 'dolar',
    US$: 'dolar Amerika',
    USD: 'dolar Amerika',
    '€': 'euro',
    '£': 'pound',
    '°C': 'derajat Celsius',
    '°F': 'derajat Fahrenheit',
    '°': 'derajat',
    mm: 'milimeter',
    cm: 'sentimeter',
    m: 'meter',
    km: 'kilometer',
    'km/jam': 'kilometer per jam',
    'km/h': 'kilometer per jam',
    'm²': 'meter persegi',
    m2: 'meter persegi',
    'km²': 'kilometer persegi',
    km2: 'kilometer persegi',
    'm³': 'meter kubik',
    m3: 'meter kubik',
    ha: 'hektare',
    mg: 'miligram',
    g: 'gram',
    gr: 'gram',
    kg: 'kilogram',
    ml: 'mililiter',
    l: 'liter',
  },
  leading: {
    'a. l.': 'antara lain',
    'a. n.': 'atas nama',
    'd. a.': 'dengan alamat',
    's. d.': 'sampai dengan',
    's/d': 'sampai dengan',
    'tgl.': 'tanggal',
    'yth.': 'yang terhormat',
  },
  beforeNames: {
    'Bpk.': 'bapak',
    'dr.': 'dokter',
    'Dr.': 'doktor',
    'Drs.': 'doktorandus',
    'H.': 'haji',
    'Hj.': 'hajah',
    'Ir.': 'insinyur',
    'Jl.': 'jalan',
    'K. H.': 'kiai haji',
    'Kab.': 'kabupaten',
    'Kec.': 'kecamatan',
    'Kel.': 'kelurahan',
    KH: 'kiai haji',
    'Ny.': 'nyonya',
    'Prof.': 'profesor',
    'Sdr.': 'saudara',
    'Tn.': 'tuan',
  },
  beforeNumbers: { '~': 'sekitar', 'hal.': 'halaman', 'hlm.': 'halaman', 'no.': 'nomor', 'thn.': 'tahun' },
  words: {
    dgn: 'dengan',
    'dkk.': 'dan kawan-kawan',
    'dll.': 'dan lain-lain',
    dll: 'dan lain-lain',
    'dsb.': 'dan sebagainya',
    'dst.': 'dan seterusnya',
    yg: 'yang',
    '¼': 'seperempat',
    '¾': 'tiga perempat',
    '⅓': 'sepertiga',
    '⅔': 'dua pertiga',
    '½': 'setengah',
    '1/2': 'setengah',
    '1/3': 'sepertiga',
    '2/3': 'dua pertiga',
    '1/4': 'seperempat',
    '3/4': 'tiga perempat',
    '&': 'dan',
  },
  last: [
    [
      new RegExp(String.raw`(?<![\p{L}\d])(?:${SPELT})(?![\p{L}\d])`, 'gu'),
      (letters) => letters!.replaceAll(/(?<=.)./g, ' $&'),
    ],
    [/(?<=[\p{L}\d])\/(?=\p{L})|(?<=[\p{L}\d])\/(?=\d{4}(?!\d))/gu, ' '],
  ],
};
