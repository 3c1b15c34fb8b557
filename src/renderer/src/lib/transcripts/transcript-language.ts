import { translationTargetLabel } from '../languages/language-codes.ts';
import { languageCode } from '../languages/language-options.ts';
import { languageLabel } from '../languages/name-languages.ts';

const isKnown = (language: string) => language !== '' && language !== 'unknown';

/** The language of a transcript in the reader's own words; empty when nobody knows it. Backends send codes or names. */
export const shownLanguage = (language: string, locale: string): string =>
  isKnown(language) ? languageLabel(language, locale) : '';

/** The same by the name under which a voice is asked to speak it. */
export const spokenLanguage = (language: string): string | undefined =>
  isKnown(language) ? (translationTargetLabel(languageCode(language) || language) ?? language) : undefined;
