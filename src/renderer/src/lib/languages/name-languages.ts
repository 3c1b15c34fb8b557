import { tr } from '#page/i18n/index.ts';
import { withCapital } from '#shared/utils/with-capital.ts';
import { translationTargetLabel } from './language-codes.ts';
import { languageCode } from './language-options.ts';
import { languageTagName } from './language-variants.ts';

/** A language as the pickers call it, by its English name or its code. */
export function languageLabel(language: string, locale: string): string {
  if (language.toLowerCase() === 'auto') return tr('clone.auto');
  const code = languageCode(language) || language;
  const label = languageTagName(code, locale);
  // The platform doesn't know them all.
  return label === code ? (translationTargetLabel(code) ?? language) : label;
}

/** The same where it stands by itself, as in a list. */
export const languageEntry = (language: string, locale: string): string =>
  withCapital(languageLabel(language, locale), locale);

export const nameLanguages = (languages: readonly string[], locale: string): string =>
  new Intl.ListFormat(locale).format(languages.map((language) => languageLabel(language, locale)));
