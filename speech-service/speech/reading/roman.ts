const VALUES: Readonly<Record<string, number>> = { I: 1, V: 5, X: 10 };

/** Of centuries, kings and chapters: no higher than 39, so that no abbreviation is taken for one. */
export const ROMAN = 'X{0,3}(?:IX|IV|V?I{0,3})(?<=[IVX])';

export const fromRoman = (roman: string): number =>
  Array.from(roman, (sign) => VALUES[sign] ?? 0).reduce(
    (sum, value, at, values) => sum + (value < (values[at + 1] ?? 0) ? -value : value),
    0,
  );
