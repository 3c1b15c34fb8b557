import { Refusal } from '../refusal.ts';
import { findLanguage, LANGUAGE_NAMES, languageOf } from '../speech/languages.ts';
import { say } from '../texts.ts';
import { callersLanguage } from './callers-language.ts';

/** The language of a text, or a refusal where nothing here speaks it: the built-in voice steps in for any engine. */
export function requireLanguage(wished: string | undefined, text: string, usual?: string) {
  // A short text may tell nothing, and the voice may have no language of its own.
  const found = languageOf(wished, text, findLanguage(usual) ? usual : callersLanguage()?.name);
  if (found && LANGUAGE_NAMES.includes(found.name)) return found;
  const language = found?.name ?? wished ?? 'Auto';
  const message = say('No voice engine here speaks the language “{{language}}”', { language });
  throw new Refusal(422, { code: 'profile_language_rejected', language, message });
}
