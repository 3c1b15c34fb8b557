/** The person's language. Of all that knows it, this is made soonest: a date's format takes ten times as long. */
export const systemLocale = (): string => new Intl.PluralRules().resolvedOptions().locale;
