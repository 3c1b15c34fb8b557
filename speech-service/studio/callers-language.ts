import { findLanguage, type Language } from '../speech/languages.ts';
import { languageInUse } from '../texts.ts';

/** What whoever asks would speak themselves, where the synthesizer knows it. */
export function callersLanguage(): Language | undefined {
  const { language, region } = new Intl.Locale(languageInUse()).maximize();
  return findLanguage(`${language}-${region}`);
}
