const formats = new Map<string, Intl.NumberFormat>();

/** A figure with so many decimals, behind the sign that the page's language has for them: "0.80", "0,80". */
export function figure(value: number, decimals: number, options: Intl.NumberFormatOptions = {}): string {
  const locale = document.documentElement.lang || 'en';
  const key = JSON.stringify([locale, decimals, options]);
  const format =
    formats.get(key) ??
    new Intl.NumberFormat(locale, {
      minimumFractionDigits: decimals,
      maximumFractionDigits: decimals,
      useGrouping: false,
      numberingSystem: 'latn',
      ...options,
    });
  formats.set(key, format);
  return format.format(value);
}
