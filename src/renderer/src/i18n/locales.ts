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

/** The supported code that a language tag such as "pt-BR" or "zh_HK" stands for. */
export function matchLocale<Code extends string>(
  tag: string | null | undefined,
  supported: readonly Code[],
): Code | undefined {
  if (!tag) return undefined;
  let locale: Intl.Locale;
  try {
    locale = new Intl.Locale(tag.trim().replaceAll('_', '-'));
  } catch {
    return undefined;
  }
  const find = (wanted: string) => supported.find((code) => code.toLowerCase() === wanted.toLowerCase());
  const exact = find(locale.baseName);
  if (exact) return exact;
  if (locale.language !== 'zh') return find(locale.language);
  const traditional = locale.script ? locale.script === 'Hant' : ['TW', 'HK', 'MO'].includes(locale.region ?? '');
  return find(traditional ? 'zh-TW' : 'zh-CN');
}

export const normalizeLocale = (tag: string | null | undefined) => matchLocale(tag, SUPPORTED_LOCALES);

/** A language's name in that language itself. */
function ownName(code: string): string {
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
