interface LanguageVariant {
  base: string;
  dialect: string;
}

/** Languages that are offered by region, under the names that pickers show and documents hold. */
export const LANGUAGE_VARIANTS: Readonly<Record<string, LanguageVariant>> = {
  'Portuguese (Brazil)': { base: 'Portuguese', dialect: 'pt-BR' },
  'Portuguese (Portugal)': { base: 'Portuguese', dialect: 'pt-PT' },
};

/** What a base language means when it is named alone. */
const DEFAULT_VARIANTS = new Map([
  ['portuguese', 'Portuguese (Brazil)'],
  ['pt', 'Portuguese (Brazil)'],
]);

const variants = Object.entries(LANGUAGE_VARIANTS);
const spelling = new Map(variants.map(([name]) => [name.toLowerCase(), name]));
const languagePart = (tag: string) => tag.split('-', 1)[0];

/** The picker's choice that a stored name stands for. */
export function canonicalLanguage<Name extends string | null | undefined>(name: Name): Name | string {
  if (!name) return name;
  const key = name.toLowerCase();
  return spelling.get(key) ?? DEFAULT_VARIANTS.get(key) ?? name;
}

/** The regional tag of a chosen language, if it has one. */
export function languageDialect(name: string | null | undefined) {
  return LANGUAGE_VARIANTS[canonicalLanguage(name) ?? '']?.dialect;
}

/** Puts the regional choices in the place of their base language. */
export function withVariantChoices(names: readonly string[]) {
  return names.flatMap((name) => {
    const choices = variants.filter(([, { base }]) => base === name).map(([choice]) => choice);
    return choices.length > 0 ? choices : name;
  });
}

export function variantChoice(base: string, dialect: string | null | undefined) {
  const exact = variants.find(([, variant]) => variant.base === base && variant.dialect === dialect);
  return exact?.[0] ?? DEFAULT_VARIANTS.get(base.toLowerCase()) ?? base;
}

export function hasVariantChoices(base: string | null | undefined) {
  const key = base?.toLowerCase();
  return variants.some(([, variant]) => variant.base.toLowerCase() === key || languagePart(variant.dialect) === key);
}

/**
 * What the engine does with a regional choice: speaks the other variant it has ('used'), follows the reference
 * voice's accent ('voice'), or just what was asked (nothing). An engine that reports no variants isn't judged.
 */
export function dialectOutcome(dialect: string | null | undefined, rendered: readonly string[] | null | undefined) {
  if (!dialect || !rendered || rendered.includes(dialect)) return undefined;
  const used = rendered.find((tag) => languagePart(tag) === languagePart(dialect));
  return used === undefined ? 'voice' : { used };
}

/** A tag's name in the reader's language; the tag itself when there is none. */
export function languageTagName(tag: string, locale: string) {
  try {
    return new Intl.DisplayNames([locale, 'en'], { type: 'language' }).of(tag) ?? tag;
  } catch {
    return tag;
  }
}
