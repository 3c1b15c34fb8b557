export const WORD_TYPES = ['respelling', 'ipa', 'cmu'] as const;
export type WordType = (typeof WORD_TYPES)[number];

export const EVERY_LANGUAGE = '*';

/** A word, and how it is to be said. */
export interface TaughtWord {
  id: string;
  term: string;
  replacement: string;
  type: WordType;
  /** A code, or `EVERY_LANGUAGE`. */
  language: string;
  /** What is shown in place of the language. */
  scope?: string;
  enabled: boolean;
}

/** A sentence as it is said with the taught words. */
export interface SpokenText {
  changed: boolean;
  substituted: string;
}

export interface ImportedWords {
  imported: number;
}
