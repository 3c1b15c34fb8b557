/**
 * For searches: upper and lower case, accents and the wide forms of letters all read the same, and marks where a word may
 * be divided count for nothing.
 */
export const fold = (text: string): string =>
  text
    .toLocaleLowerCase()
    .normalize('NFKD')
    .replace(/[\p{M}\u00AD]/gu, '');
