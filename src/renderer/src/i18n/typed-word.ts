import { i18n } from './runtime.ts';

/** Whether a person typed the word that a question asks for, in capital or small letters of their language. */
export function isTypedWord(typed: string, word: string): boolean {
  return new Intl.Collator(i18n.language, { sensitivity: 'accent' }).compare(typed.trim(), word.trim()) === 0;
}
