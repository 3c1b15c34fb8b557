const FRENCH = { B: 'o', KB: 'ko', MB: 'Mo', GB: 'Go' };

/** French counts in octets. */
export const byteUnit = (unit: keyof typeof FRENCH): string =>
  document.documentElement.lang === 'fr' ? FRENCH[unit] : unit;
