import { eachDigit } from '../by-language/japanese-numbers.ts';
import { eastAsian, slashes } from './east-asian.ts';
import type { Table } from './table.ts';

const inKatakana = (kana: string) =>
  kana.replaceAll(/[ぁ-ゖ]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) + 0x60));

/** Behind a name, but hardly ever the rest of a verb or an adjective. */
const AFTER_NOUN = /^(?:[はがをにのともへでやかだよねさくち]|$)/;

const TITLES: Readonly<Record<string, string>> = { Dr: 'ドクター', Mr: 'ミスター', Mrs: 'ミセス', Ms: 'ミズ' };
const UNITS = {
  '¥': '円',
  '￥': '円',
  $: 'ドル',
  US$: 'ドル',
  '€': 'ユーロ',
  '£': 'ポンド',
  '°C': '度',
  '°': '度',
  mm: 'ミリメートル',
  cm: 'センチメートル',
  m: 'メートル',
  km: 'キロメートル',
  'm²': '平方メートル',
  m2: '平方メートル',
  'km²': '平方キロメートル',
  km2: '平方キロメートル',
  'm³': '立方メートル',
  m3: '立方メートル',
  ha: 'ヘクタール',
  mg: 'ミリグラム',
  g: 'グラム',
  kg: 'キログラム',
  t: 'トン',
  ml: 'ミリリットル',
  mL: 'ミリリットル',
  l: 'リットル',
  L: 'リットル',
  hPa: 'ヘクトパスカル',
  kW: 'キロワット',
  kcal: 'キロカロリー',
  MB: 'メガバイト',
  GB: 'ギガバイト',
};

/**
 * What the reader of a text isn't told by its letters. Kanji, numbers and what they count have their home in
 * `../japanese.ts`.
 */
export const japanese: Table = {
  times: 'カケル',
  first: [
    ...eastAsian({
      date: (year, month, day) => `${year}年${month}月${day}日`,
      day: (month, day) => `${month}月${day}日`,
      time: (hour, minute) => `${hour}時${minute ? `${minute}分` : ''}`,
      fraction: (part, whole) => `${whole}分の${part}`,
      to: 'から',
    }),
    // The reading of a name stands behind it, or that of whatever a stroke begins.
    [
      /(?:[｜|]([^｜|《》\n]{1,30})|(?<![\p{Script=Han}々])[\p{Script=Han}々]+)《([ぁ-ゖァ-ヶー・]+)》(?=([ぁ-ゖ]?))/gu,
      (_, _base, reading, next) => (AFTER_NOUN.test(next!) ? inKatakana(reading!) : reading!),
    ],
    [/(?<=時)00分/g, ''],
    [/(?<=時)0(?=\d分)/g, ''],
    [
      /(?<=日\s?[（(])([月火水木金土日])(?:・祝)?(?=[）)])/g,
      (found, day) => `${day}曜日${found === day ? '' : '、祝日'}`,
    ],
    [/(?<=\d割\s?\d)分/g, 'ブ'],
    [/令和/g, 'レーワ'],
    [/[（(]株[）)]/g, '株式会社'],
    [/[（(]有[）)]/g, '有限会社'],
    [/(?<=[（(])笑(?=[）)])/g, 'ワライ'],
    [/(?:時速\s?)?(?<![\d.])(\d+(?:\.\d+)?)\s?km\/h/g, '時速$1km'],
    [/([-－]?(?<![\d.])\d+(?:\.\d+)?)\s?°F/g, '華氏$1度'],
    [/(?<!\d)[-－](?=\d+(?:\.\d+)?\s?(?:°C|度))/g, '−'],
    [/(?<![A-Za-z])(Dr|Mr|Mrs|Ms)\.\s?/g, (_, title) => TITLES[title!]!],
    [/(?<![A-Za-z])No\.?\s?1(?!\d)/gi, 'ナンバーワン'],
    [/(?<![A-Za-z])No\.?\s?(?=\d)/gi, 'ナンバー'],
    [/(?<=〒\s?)(\d{3})-(\d{4})(?!\d)/g, (_, area, rest) => `${eachDigit(area!)}の${eachDigit(rest!)}`],
    [/^\s*[・･]\s*/gm, ''],
    // Newspapers write fractions and dates that made history so.
    [/(?<=\d)[・･](?=\d)/g, '.'],
    [/(?<=[ァ-ヶーｦ-ﾟ])[・･＝=゠](?=[ァ-ヶーｦ-ﾟ])/g, ' '],
    [/(?<=^|[\s「『（(。！？])[―─]+/gm, ''],
    [/[・･]|[―─]+/g, '、'],
    [/(?<=\p{Script=Han})[~～〜](?=\p{Script=Han})/gu, ' '],
    [/(?<=^|[\s（(])[~～〜](?=\d)/gm, '約'],
    [/[~～〜*＊]|(?<![A-Za-z])[#＃](?!\d)/g, ''],
    [/[/／](?=[秒分時日週月年])/g, '毎'],
    ...slashes('、', 'スラッシュ'),
  ],
  andPart: 'と',
  power: (raised) => `の${raised}乗`,
  minus: 'マイナス',
  thousands: { 千: '千' },
  millions: { 万: '万', 億: '億', 兆: '兆' },
  units: UNITS,
  last: [
    [/\s?[&＆]\s?/g, 'アンド'],
    [/\s?[+＋]\s?/g, 'プラス'],
    [/(?<![=＝])\s?[=＝]\s?(?![=＝])/g, 'イコール'],
    [/\s?±\s?/g, 'プラスマイナス'],
    [/[#＃](?=\d)/g, 'ナンバー'],
    [/[@＠]/g, 'アット'],
    // What is counted sounds with its number only where they touch.
    [new RegExp(`(?<=[\\d千万億兆]) (?=[千万億兆]|${Object.values(UNITS).join('|')})`, 'g'), ''],
  ],
};
