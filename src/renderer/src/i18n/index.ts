import { useSyncExternalStore } from 'react';
import type { Translate } from './keys.ts';
import { i18n } from './runtime.ts';

export type { PlainKey, TextKey, Translate, Values } from './keys.ts';
export { APP_LANGUAGES, normalizeLocale, SUPPORTED_LOCALES, type AppLocale } from './locales.ts';
export { i18n, LOCALE_KEY, setAppLanguage, translatedLanguageItems } from './runtime.ts';

interface Texts {
  t: Translate;
  i18n: typeof i18n;
}

/** A new one for each language, as what is remembered by `t` is to change with it. */
function textsOfNow(): Texts {
  // A page asks for hundreds of texts whenever it opens, and most of them never vary.
  const plain = new Map<string, string>();
  const t = (key: string, values?: object): string => {
    if (values) return i18n.t(key, { ...values });
    const text = plain.get(key) ?? i18n.t(key);
    plain.set(key, text);
    return text;
  };
  return { t, i18n };
}

let texts = textsOfNow();
const listeners = new Set<() => void>();
const renew = () => {
  texts = textsOfNow();
  for (const listener of listeners) listener();
};
i18n.on('languageChanged', renew);
i18n.store.on('added', renew);

const subscribe = (listener: () => void) => {
  listeners.add(listener);
  return () => void listeners.delete(listener);
};

/** The texts for a component, which is drawn again when the language or its texts change. */
export const useTranslation = (): Texts => useSyncExternalStore(subscribe, () => texts);

/** The same for code outside components. */
export const tr: Translate = (key: string, values?: object) => {
  const text: unknown = i18n.t(key, { ...values });
  return typeof text === 'string' && text ? text : key;
};
