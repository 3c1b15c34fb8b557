import { matchLocale } from '#shared/utils/match-locale.ts';

/** The interface languages, in the order in which pickers list them. */
export const SUPPORTED_LOCALES = [
  'en',
  'zh-CN',
  'es',
  'fr',
  'de',
  'ja',
  'pt',
  'it',
  'ru',
  'ko',
  'hi',
  'tr',
  'pl',
  'nl',
  'sv',
  'th',
  'vi',
  'id',
  'uk',
  'ar',
  'zh-TW',
  'gl',
] as const;

export type AppLocale = (typeof SUPPORTED_LOCALES)[number];

export const normalizeLocale = (tag: string | null | undefined) => matchLocale(tag, SUPPORTED_LOCALES);

/** A language's name in that language itself, written as its platform writes it. */
function ownName(code: string): string {
  // Browsers don't know it.
  if (code === 'gl') return 'galego';
  try {
    return new Intl.DisplayNames([code], { type: 'language' }).of(code) || code;
  } catch {
    return code;
  }
}

/** Named only when a list of them shows: the platform reads much for each name. */
export const APP_LANGUAGES = SUPPORTED_LOCALES.map((code) => ({
  code,
  get label() {
    return ownName(code);
  },
}));

export const APP_LANGUAGE_ITEMS = APP_LANGUAGES.map((language) => ({
  value: language.code,
  get label() {
    return language.label;
  },
}));
