import { chineseNumbers, eachDigit } from './chinese-numbers.ts';
import { eastAsian, slashes } from './east-asian.ts';
import type { Rule, Table } from './table.ts';
import { telephone } from './telephone.ts';

/** Of two of these nobody says "二". */
const COUNTED =
  '个|個|位|名|人|本|张|張|只|隻|条|條|件|天|年(?!级|級)|小时|小時|分钟|分鐘|秒|周|週|次|岁|歲|倍|公里|公斤|公分|米|元|块|塊|' +
  '吨|噸|斤|千|万|萬|亿|億|点|點|种|種|家|辆|輛|部|台|套|间|間|栋|棟|对|對|份|项|項|场|場|杯|瓶|把|架|艘|座|颗|顆|所|国|國|支|匹';

/** Chinese counts the whole before its parts, names years by their digits and has an own word for two things. */
const NUMBERS: readonly Rule[] = [
  [/(?<=\d),(?=\d{3})/g, ''],
  [/(?<=(?:邮编|郵遞區號|电话|電話|热线|熱線|编号|編號|密码|密碼|验证码|驗證碼)[:：为為]?\s?)\d{3,}/g, eachDigit],
  [/(?<!\d)(\d{4})[-–](\d\d)(?=赛季|賽季|学年|學年|年度)/g, (_, from, to) => `${eachDigit(from!)}到${eachDigit(to!)}`],
  [/(?<!\d)(1[1-9]\d\d|20\d\d)(?=(?:\s?[-–—~～〜至到]\s?\d{4})?年(?!前|后|後|来|來|的?历史|的?歷史))/g, eachDigit],
  [/(?<![\d.])(\d+(?:\.\d+)?)\s?[%％]/g, '百分之$1'],
  [/(?<![\d:])(\d{1,3})[:：∶](\d{1,3})(?![\d:])/g, '$1比$2'],
  [new RegExp(String.raw`(?<![\d.第/-]|[\d.]\s)2(?=\s?(?:${COUNTED}))`, 'g'), '两'],
];

/** What the synthesizer reads otherwise, in letters of the same sound that it knows from no other word. */
const MISREAD: readonly Rule[] = [
  // As a mere ending it would be spelt in English.
  [/(?<=\p{Script=Han})[儿兒](?![子童女孙孫媳科歌])/gu, '而'],
  [/[还還](?=[你我他她您]?[钱錢款贷貸])/g, '环'],
  // Rows. "一行" may be people on their way, "五行" are the elements, and "第九行星" is a planet.
  [
    /(?<=第[\d一二三四五六七八九十]{1,3}|[每两兩几幾\d二三四六七八九十])行(?![人李动動走驶駛程政]|星(?!星))|(?<=一)行(?=小?字|文字|代码|诗)/g,
    '杭',
  ],
];

export const chinese: Table = {
  times: '乘',
  first: [
    telephone(
      /(?<![\d-])(?:0\d{1,3}-\d{3,4}-?\d{3,4}|09\d{2}-\d{3}-\d{3}|1[3-9]\d{9}|400-\d{3}-\d{4})(?![\d-])/g,
      eachDigit,
      '，',
    ),
    [/(?<![\d.])(\d+(?:\.\d+)?)\s?[-–—~～〜]\s?(\d+(?:\.\d+)?)\s?[%％]/g, '百分之$1到$2'],
    // Somebody's years of life stand behind the name.
    [
      /(?<=[（(]\s?)(1\d{3}|20\d\d)\s?[-–—―－~～〜]{1,2}\s?(1\d{3}|20\d\d)?(?=\s?[）)])/g,
      (_, from, to) => eachDigit(from!) + (to ? `到${eachDigit(to)}` : '至今'),
    ],
    ...eastAsian({
      date: (year, month, day) => `${year}年${month}月${day}日`,
      day: (month, day) => `${month}月${day}日`,
      time: (hour, minute) => `${hour}点${minute ? `${minute < 10 ? '零' : ''}${minute}分` : ''}`,
      fraction: (part, whole) => `${whole}分之${part}`,
      to: '到',
    }),
    [/(?<=[点點时時])00分/g, ''],
    [/(?<=日\s?[（(])([一二三四五六日])(?=[）)])/g, '星期$1'],
    ...NUMBERS,
    [
      /(?<![\d.-])(\d{1,2})-(\d{1,2})(?![\d.-])/g,
      (found, one, other) => (Number(one) < Number(other) ? found! : `${one}比${other}`),
    ],
    [/(?<=百分之[\d.]{1,12})\s?[-–—~～〜]\s?(?=百分之)/g, '到'],
    [/(?<!\d)[-−－](?=\d+(?:\.\d+)?\s?(?:°[CF]|度))/g, '零下'],
    [/(?<![A-Za-z])No\.?\s?(\d+)/gi, '$1号'],
    [/(?<=元|块|塊|公里|美元)[/／](?=\p{Script=Han})/gu, '每'],
    [/[/／](?=[秒分时時日天周週月年])/g, '每'],
    ...slashes('，', '斜杠'),
    [/・/g, '·'],
    [/(?<=^|[\s（(])[~～〜](?=\d)/gm, '约'],
    [/[~～〜*#]/g, ' '],
  ],
  andPart: '又',
  power: (raised) => `的${raised}次方`,
  minus: '负',
  thousands: { 千: '千' },
  millions: { 万: '万', 萬: '万', 亿: '亿', 億: '亿' },
  units: {
    '¥': '元',
    '￥': '元',
    $: '美元',
    US$: '美元',
    HK$: '港元',
    NT$: '元新台币',
    '€': '欧元',
    '£': '英镑',
    '°C': '摄氏度',
    '°F': '华氏度',
    '°': '度',
    mm: '毫米',
    // So it is called in Taiwan, too.
    cm: '公分',
    m: '米',
    km: '公里',
    'km/h': '公里每小时',
    'm²': '平方米',
    m2: '平方米',
    'km²': '平方公里',
    km2: '平方公里',
    'm³': '立方米',
    m3: '立方米',
    mg: '毫克',
    g: '克',
    kg: '公斤',
    t: '吨',
    ml: '毫升',
    mL: '毫升',
    L: '升',
  },
  last: [
    [/\s?[&＆]\s?/g, '和'],
    [/\s?[+＋]\s?/g, '加'],
    [/(?<![=＝])\s?[=＝]\s?(?![=＝])/g, '等于'],
    [/(?<=\d)\s?÷\s?(?=\d)/g, '除以'],
    [/\s?±\s?/g, '正负'],
    [/[%％]/g, '百分比'],
    [/@/g, '艾特'],
    ...MISREAD,
    chineseNumbers,
  ],
};
