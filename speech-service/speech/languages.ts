/** The languages the synthesizer speaks: the names the application uses, with the synthesizer's codes. */
const CODES = {
  Afrikaans: 'af',
  Albanian: 'sq',
  Amharic: 'am',
  Arabic: 'ar',
  Armenian: 'hy',
  Azerbaijani: 'az',
  Basque: 'eu',
  Belarusian: 'be',
  Bengali: 'bn',
  Bosnian: 'bs',
  Bulgarian: 'bg',
  Burmese: 'my',
  Cantonese: 'yue',
  Catalan: 'ca',
  Chinese: 'cmn',
  'Chinese (Simplified)': 'cmn',
  'Chinese (Traditional)': 'cmn',
  Croatian: 'hr',
  Czech: 'cs',
  Danish: 'da',
  Dutch: 'nl',
  English: 'en-us',
  Esperanto: 'eo',
  Estonian: 'et',
  Finnish: 'fi',
  French: 'fr',
  Georgian: 'ka',
  German: 'de',
  Greek: 'el',
  Gujarati: 'gu',
  'Haitian Creole': 'ht',
  Hawaiian: 'haw',
  Hebrew: 'he',
  Hindi: 'hi',
  Hungarian: 'hu',
  Icelandic: 'is',
  Indonesian: 'id',
  Irish: 'ga',
  Italian: 'it',
  Japanese: 'ja',
  Kannada: 'kn',
  Kazakh: 'kk',
  Korean: 'ko',
  Kurdish: 'ku',
  Kyrgyz: 'ky',
  Latin: 'la',
  Latvian: 'lv',
  Lithuanian: 'lt',
  Macedonian: 'mk',
  Malay: 'ms',
  Malayalam: 'ml',
  Maltese: 'mt',
  Maori: 'mi',
  Marathi: 'mr',
  Nepali: 'ne',
  Norwegian: 'nb',
  Persian: 'fa',
  Polish: 'pl',
  Portuguese: 'pt-br',
  'Portuguese (Brazil)': 'pt-br',
  'Portuguese (Portugal)': 'pt',
  Punjabi: 'pa',
  Romanian: 'ro',
  Russian: 'ru',
  'Scots Gaelic': 'gd',
  Serbian: 'sr',
  Sindhi: 'sd',
  Sinhala: 'si',
  Slovak: 'sk',
  Slovenian: 'sl',
  Spanish: 'es',
  Swahili: 'sw',
  Swedish: 'sv',
  Tamil: 'ta',
  Telugu: 'te',
  Thai: 'th',
  Turkish: 'tr',
  Ukrainian: 'uk',
  Urdu: 'ur',
  Uyghur: 'ug',
  Uzbek: 'uz',
  Vietnamese: 'vi',
  Welsh: 'cy',
} as const;

export type LanguageCode = (typeof CODES)[keyof typeof CODES];

export const LANGUAGE_NAMES = Object.keys(CODES);

const byName = new Map(Object.entries(CODES).map(([name, code]) => [name.toLowerCase(), { name, code }]));

export interface Language {
  name: string;
  code: LanguageCode;
}

/** The language of a request; a missing one, or "Auto", is guessed from the text and the voice's usual language. */
export function languageOf(wanted: string | undefined, text: string, usual?: string): Language | undefined {
  return findLanguage(isAuto(wanted) ? guess(text, findLanguage(usual)) : wanted);
}

/** The codes of other programs, where they differ from the synthesizer's in more than a region. */
const COMMON_CODES: Record<string, string> = { cmn: 'zh', nb: 'no' };

/** The code by which other programs know a language; of "Auto" that of the language which the text seems to be in. */
export function commonCode(wanted: string | undefined, text = '', usual?: string): string | undefined {
  const code = languageOf(wanted, text, usual)?.code;
  return code && (COMMON_CODES[code] ?? code.split('-')[0]);
}

export const isAuto = (language = '') => ['', 'auto'].includes(language.trim().toLowerCase());

/** Codes under which other programs know a language. */
const OTHER_CODES: Record<string, string> = { zh: 'cmn', no: 'nb', en: 'en-us', iw: 'he' };

/** A language by its name or any of its codes. */
export function findLanguage(language = ''): Language | undefined {
  const wanted = language.trim().toLowerCase().replace('_', '-');
  const [base = wanted] = wanted.split('-');
  const languages = [...byName.values()];
  const withCode = (name: string | undefined) => languages.find(({ code }) => code === name);
  return byName.get(wanted) ?? withCode(wanted) ?? withCode(OTHER_CODES[base]) ?? withCode(base);
}

const isLatin = ({ code }: Language) => new Intl.Locale(code).maximize().script === 'Latn';

const SCRIPTS: [RegExp, string][] = [
  [/[\p{Script=Hiragana}\p{Script=Katakana}]/u, 'Japanese'],
  [/\p{Script=Han}/u, 'Chinese'],
  [/\p{Script=Hangul}/u, 'Korean'],
  [/[іїєґ]/iu, 'Ukrainian'],
  [/\p{Script=Cyrillic}/u, 'Russian'],
  [/[پچژگ]/u, 'Persian'],
  [/\p{Script=Arabic}/u, 'Arabic'],
  [/\p{Script=Hebrew}/u, 'Hebrew'],
  [/\p{Script=Greek}/u, 'Greek'],
  [/\p{Script=Devanagari}/u, 'Hindi'],
  [/\p{Script=Bengali}/u, 'Bengali'],
  [/\p{Script=Tamil}/u, 'Tamil'],
  [/\p{Script=Telugu}/u, 'Telugu'],
  [/\p{Script=Thai}/u, 'Thai'],
  [/\p{Script=Georgian}/u, 'Georgian'],
  [/\p{Script=Armenian}/u, 'Armenian'],
];

/** Words that hardly any other language has, then such as several share. */
const COMMON_WORDS: Readonly<Record<string, readonly [telling: string, shared: string]>> = {
  German: [
    'und ist nicht ich für eine auch wir der guten hallo danke bitte',
    'die das in was so an am im es ein mit auf sie zu wo hat den',
  ],
  French: [
    'et est les vous nous dans une avec pas bonjour merci',
    'c le la je de des que qui pour sur il on me a un en tu',
  ],
  Spanish: [
    '¿ ¡ está estoy pero muy hola gracias buenos buenas',
    'el la los las y es una un por con que en para no me a de del',
  ],
  Italian: [
    'è gli della sono che questo molto ciao grazie buongiorno',
    'il lo la e una un per con di non in no me a i come si',
  ],
  Portuguese: [
    'é não uma você com muito olá obrigado obrigada',
    'o a os as e em um por que para no do da de me se bom boa',
  ],
  Dutch: ['het een niet ik voor wij zijn goedemorgen bedankt', 'de en is in we of me was met op van dat die je dag'],
  Polish: ['się nie jest że jak dzień dobry cześć dziękuję', 'i w a o z na to do no we co ja ty'],
  Turkish: [
    've bir için ile değil çok sonra gibi kadar beri şey merhaba teşekkürler',
    'bu ne ben o da de her mi mı daha yok kim',
  ],
  Vietnamese: ['không của là và một những được với này thì cảm ơn', 'có trong cho ra đi ở tôi anh em nó người'],
  Indonesian: ['yang tidak untuk dengan itu ini adalah sudah saya terima kasih', 'dan di ke dari ada akan aku kamu'],
  Swedish: ['och är inte jag för att hej tack', 'i en ett med på det den vi men du som a'],
  English: [
    'the and you this that with what your they have are from hello thanks',
    'a i in is it of to do no so an on as at me we he she was not for my be or us if but go all',
  ],
};

/** Letters that hardly any other of these languages has. */
const OWN_LETTERS: Readonly<Record<string, RegExp>> = {
  Polish: /[ąęłńśźż]/u,
  Portuguese: /[ãõ]/u,
  Spanish: /ñ/u,
  Swedish: /å/u,
  Turkish: /[ğış]/u,
  Vietnamese: /[ơưạảấầẩẫậắằẳẵặẹẻẽếềểễệỉịọỏốồổỗộớờởỡợụủứừửữựỵỷỹ]/u,
};

/** A short text may have no common word at all. One name from another country says nothing. */
function isSpeltLike(name: string, words: ReadonlySet<string>): boolean {
  const letters = OWN_LETTERS[name];
  return letters !== undefined && [...words].filter((word) => letters.test(word)).length > words.size / 3;
}

/** How much speaks for a language: a telling word counts twice, and none again when it is repeated. */
function scoreOf(name: string, words: ReadonlySet<string>): number {
  const [telling = '', shared = ''] = COMMON_WORDS[name] ?? [];
  const among = (list: string) => list.split(' ').filter((word) => words.has(word)).length;
  return 2 * (among(telling) + Number(isSpeltLike(name, words))) + among(shared);
}

/** By how much another language has to lead before the usual one gives way. */
const CLEAR_LEAD = 2;

function guess(text: string, own?: Language): string {
  const sample = text.slice(0, 2000).normalize();
  const script = SCRIPTS.find(([letters]) => letters.test(sample));
  if (script) return own && !isLatin(own) ? own.name : script[1];
  const usual = own?.name ?? 'English';
  if (!(usual in COMMON_WORDS)) return usual;
  const words = new Set(sample.toLowerCase().match(/\p{L}+|[¿¡]/gu));
  let best = { name: usual, score: scoreOf(usual, words) + CLEAR_LEAD - 1 };
  for (const name of Object.keys(COMMON_WORDS)) {
    const score = scoreOf(name, words);
    if (score > best.score) best = { name, score };
  }
  return best.name;
}
