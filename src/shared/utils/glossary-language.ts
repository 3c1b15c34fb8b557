interface TermInLanguage {
  /** Its translation is in this language. Terms that were written before it was kept count for all. */
  target_lang?: string | null;
}

export const countsFor = ({ target_lang: own }: TermInLanguage, code: string): boolean => !own || own === code;
