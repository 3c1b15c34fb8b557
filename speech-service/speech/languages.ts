import { languageByLetters, languageByWords } from '#shared/utils/guess-language.ts';

/** The languages that the synthesizer reads: the names the application uses, with the synthesizer's codes. */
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

/** Hebrew is written without its vowels, and nothing here knows them: nobody would understand it. */
const UNSPOKEN = 'Hebrew';

/** What is spoken so that people understand it. */
export const LANGUAGE_NAMES = Object.keys(CODES).filter((name) => name !== UNSPOKEN);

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

/** The letters of languages that have several kinds of them, or call them otherwise. */
const LETTERS: Record<string, string> = {
  Jpan: '\\p{Script=Hiragana}\\p{Script=Katakana}\\p{Script=Han}',
  Kore: '\\p{Script=Hangul}',
  Hans: '\\p{Script=Han}',
  Hant: '\\p{Script=Han}',
};

/** Whether a text has letters of a language that isn't written in Latin ones. */
function hasLettersOf({ code }: Language, text: string): boolean {
  const { script = 'Latn' } = new Intl.Locale(code).maximize();
  return script !== 'Latn' && new RegExp(`[${LETTERS[script] ?? `\\p{Script=${script}}`}]`, 'u').test(text);
}

/** The synthesizer doesn't speak them, but one that is close. */
const NEIGHBOURS: Record<string, string> = { Galician: 'Portuguese' };

function guess(text: string, own?: Language): string {
  const sample = text.slice(0, 2000).normalize();
  const byLetters = languageByLetters(sample);
  const isJapanese = byLetters === 'Japanese' && (own?.code === 'cmn' || own?.code === 'yue');
  if (own && !isJapanese && hasLettersOf(own, sample)) return own.name;
  if (byLetters) return byLetters;
  const name = languageByWords(sample, own?.name);
  return NEIGHBOURS[name] ?? name;
}
