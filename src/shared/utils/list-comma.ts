/** Of the languages that have a comma of their own. */
const COMMAS: Readonly<Record<string, string>> = { ar: '، ', ja: '、', zh: '、' };

/** What stands between the things of a list. */
export const listComma = (language: string): string => COMMAS[language.split('-', 1)[0]!] ?? ', ';
