/** For searches: upper and lower case, accents and the wide forms of letters all read the same. */
export const fold = (text: string): string => text.toLocaleLowerCase().normalize('NFKD').replace(/\p{M}/gu, '');
