import { tr } from '#page/i18n/index.ts';
import { languageCode } from './language-options.ts';
import { languageTagName } from './language-variants.ts';

/** A language as the pickers call it, by its English name or its code. */
export const languageLabel = (language: string, locale: string): string =>
  language.toLowerCase() === 'auto' ? tr('clone.auto') : languageTagName(languageCode(language) || language, locale);

export const nameLanguages = (languages: readonly string[], locale: string): string =>
  new Intl.ListFormat(locale).format(languages.map((language) => languageLabel(language, locale)));
