import i18next, { type FormatterModule, type i18n as I18n } from 'i18next';
import { onStorageKey } from '#page/lib/storage/on-storage-key.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import { figure } from '#page/lib/format/figure.ts';
import { isolate } from '#page/lib/format/isolate.ts';
import * as english from './locales/en.ts';
import { APP_LANGUAGE_ITEMS, normalizeLocale, type AppLocale } from './locales.ts';

export const LOCALE_KEY = 'ondrelle.locale';

type CatalogueModule = { default: Record<string, unknown> };

/** One loader for each language but English. */
export const localeModules: Record<string, () => Promise<CatalogueModule>> = import.meta.glob<CatalogueModule>(
  './locales/*.json',
);

/** What a language needs before its texts are shown. */
const foundations: Partial<Record<string, () => Promise<void>>> = {
  gl: () => import('./galician.ts').then(({ teachGalician }) => teachGalician()),
};

export const BUNDLE = 'translation';
const loading = new Map<string, Promise<void>>();
let languageRequest = 0;

export const i18n: I18n = i18next.createInstance();

const isTranslated = (locale: string) => locale === 'en' || `./locales/${locale}.json` in localeModules;

/** What a person can choose: in a language without texts, English would run in that language's direction. */
export const translatedLanguageItems = () => APP_LANGUAGE_ITEMS.filter(({ value }) => isTranslated(value));

function initialLocale(): AppLocale {
  const preferred = navigator.languages ?? [navigator.language];
  return (
    [readStored(LOCALE_KEY), ...preferred]
      .map(normalizeLocale)
      .find((locale) => locale !== undefined && isTranslated(locale)) ?? 'en'
  );
}

/** Ends when the language's texts are there; loads under way are shared. */
function loadLocale(locale: string): Promise<void> {
  const load = localeModules[`./locales/${locale}.json`];
  if (!load || i18n.hasResourceBundle(locale, BUNDLE)) return Promise.resolve();
  let pending = loading.get(locale);
  if (!pending) {
    pending = Promise.all([load(), foundations[locale]?.()])
      .then(([module]) => void i18n.addResourceBundle(locale, BUNDLE, module.default, true, true))
      .finally(() => loading.delete(locale));
    loading.set(locale, pending);
  }
  return pending;
}

function applyDocumentLanguage(locale: string): void {
  document.documentElement.lang = locale;
  document.documentElement.dir = i18n.dir(locale);
}

/** Until the texts arrive, or when they cannot be had, the screens show English. */
function follow(locale: string): void {
  applyDocumentLanguage(locale);
  loadLocale(locale).catch(() => undefined);
}

/** True once switched, false when the texts could not be loaded, nothing when a newer choice overtook this one. */
export async function setAppLanguage(locale: string): Promise<boolean | undefined> {
  const request = ++languageRequest;
  try {
    await loadLocale(locale);
  } catch {
    return false;
  }
  if (request !== languageRequest) return undefined;
  writeStored(LOCALE_KEY, locale);
  await i18n.changeLanguage(locale);
  return true;
}

const startLocale = initialLocale();

/** What is counted may go into the thousands. Every other value arrives as it is to be read. */
const counts: FormatterModule = {
  type: 'formatter',
  init: () => undefined,
  add: () => undefined,
  addCached: () => undefined,
  format: (value: unknown, _format, _locale, { interpolationkey } = {}) =>
    (interpolationkey === 'count' && typeof value === 'number' && value >= 1000
      ? figure(value, 0, { useGrouping: 'auto' })
      : value) as string,
};

void i18n.use(counts).init({
  resources: { en: { [BUNDLE]: { ...english } } },
  lng: startLocale,
  fallbackLng: 'en',
  initAsync: false,
  partialBundledLanguages: true,
  returnEmptyString: false,
  // Names from outside become parts of keys: a colon in one must not select another bundle.
  nsSeparator: false,
  interpolation: {
    // React escapes what it draws. Numbers need no holding together.
    escape: (value: unknown) => (typeof value === 'string' ? isolate(value) : value) as string,
    useRawValueToEscape: true,
    alwaysFormat: true,
  },
});
i18n.on('languageChanged', follow);
follow(startLocale);

/** A language that doesn't come, as over a broken connection, must not keep the page empty. */
const PATIENCE_MS = 3000;

/** Nothing is drawn before: people would see English first, and formatters, with their names, are kept once made. */
export const readyToDraw: Promise<void> = Promise.race([
  loadLocale(startLocale).catch(() => undefined),
  new Promise<void>((resolve) => setTimeout(resolve, PATIENCE_MS)),
]);

onStorageKey(LOCALE_KEY, () => {
  const locale = normalizeLocale(readStored(LOCALE_KEY));
  if (locale && locale !== i18n.language) void setAppLanguage(locale);
});
