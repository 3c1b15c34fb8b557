/**
 * Sums Roman numerals; signs not listed here, lowercase included, count as zero.
 */
const VALUES: Readonly<Record<string, number>> = { I: 1, V: 5, X: 10, L: 50 };

/**
 * Smaller before larger subtracts: XIV gives 10 - 1 + 5 = 14.
 */
export const fromRoman = (roman: string): number =>
  Array.from(roman, (sign) => VALUES[sign] ?? 0).reduce(
    (sum, value, at, values) => sum + (value < (values[at + 1] ?? 0) ? -value : value),
    0,
  );
