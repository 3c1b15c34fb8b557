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
export function commonCode(wanted: string | undefined, text = ''): string | undefined {
  const code = languageOf(wanted, text)?.code;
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

const COMMON_WORDS: [string, string][] = [
  ['German', 'der die das und ist nicht ich ein eine mit auf für wir sie'],
  ['French', 'le la les et est une pas je vous nous dans pour que des'],
  ['Spanish', 'el la los las y es una por con que en para no del'],
  ['Italian', 'il lo la gli e è una per con che di non sono della'],
  ['Portuguese', 'o os as e é uma por com que em para não do da'],
  ['Dutch', 'de het een en is niet ik met op voor wij van dat'],
  ['Polish', 'i w na z się nie jest to do że jak'],
  ['Turkish', 've bir bu için ile değil çok ne ben'],
  ['Swedish', 'och är en ett inte jag med på för att det'],
  ['English', 'the and is a to of in that it not you i we with for this'],
];

function guess(text: string, own?: Language): string {
  const sample = text.slice(0, 2000);
  const script = SCRIPTS.find(([letters]) => letters.test(sample));
  if (script) return own && !isLatin(own) ? own.name : script[1];
  const usual = own?.name ?? 'English';
  if (!COMMON_WORDS.some(([name]) => name === usual)) return usual;
  const words = sample.toLowerCase().match(/\p{L}+/gu) ?? [];
  let best = { name: usual, hits: 0 };
  for (const [name, list] of COMMON_WORDS) {
    const common = new Set(list.split(' '));
    const hits = words.filter((word) => common.has(word)).length;
    if (hits > best.hits || (hits === best.hits && name === usual)) best = { name, hits };
  }
  return best.name;
}
