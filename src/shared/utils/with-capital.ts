/** As a name or a label begins that stands by itself: "espagnol" is "Espagnol" in a list. */
export const withCapital = (text: string, locale?: string): string =>
  text.charAt(0).toLocaleUpperCase(locale) + text.slice(1);
