/** Making a formatter takes far longer than using it: lists share one for each language. */
const perLocale = <Formatter>(make: (locale: string) => Formatter) => {
  const made = new Map<string, Formatter>();
  return (locale: string): Formatter => {
    const formatter = made.get(locale) ?? make(locale);
    made.set(locale, formatter);
    return formatter;
  };
};

/**
 * Which way round a date stands depends on the country more than on the language: the texts are in British English, and
 * read in America as well.
 */
function regional(locale: string): string {
  const { language, region = new Intl.Locale(navigator.language).maximize().region } = new Intl.Locale(locale);
  // Figures elsewhere are in these digits, too.
  return new Intl.Locale(language, { ...(region && { region }), numberingSystem: 'latn' }).toString();
}

const dates = (options: Intl.DateTimeFormatOptions) =>
  perLocale((locale) => new Intl.DateTimeFormat(regional(locale), options));

export const relativeTimeFormat = perLocale((locale) => new Intl.RelativeTimeFormat(locale, { numeric: 'auto' }));
export const dateFormat = dates({ dateStyle: 'medium' });
export const timeFormat = dates({ timeStyle: 'medium' });
export const momentFormat = dates({ dateStyle: 'medium', timeStyle: 'short' });
export const dayFormat = dates({ month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' });
export const shortMomentFormat = dates({ dateStyle: 'short', timeStyle: 'short' });
export const exactMomentFormat = dates({ dateStyle: 'medium', timeStyle: 'medium' });
