import { useTranslation as useLibraryTranslation } from 'react-i18next';
import type { Translate } from './keys.ts';
import { i18n } from './runtime.ts';

export type { PlainKey, TextKey, Translate, Values } from './keys.ts';
export { APP_LANGUAGES, normalizeLocale, SUPPORTED_LOCALES, type AppLocale } from './locales.ts';
export { i18n, LOCALE_KEY, setAppLanguage, translatedLanguageItems } from './runtime.ts';

/** The texts for a component, which is drawn again when the language or its texts change. */
export function useTranslation(): { t: Translate; i18n: typeof i18n } {
  const { t } = useLibraryTranslation(undefined, { i18n });
  return { t: t as unknown as Translate, i18n };
}

/** The same for code outside components. */
export const tr: Translate = (key: string, values?: object) => {
  const text: unknown = i18n.t(key, { ...values });
  return typeof text === 'string' && text ? text : key;
};
