import { withCapital } from '#shared/utils/with-capital.ts';
import { fold } from '../format/fold.ts';
import { LANG_CODES, LANGUAGE_REGIONS, TARGET_ONLY_LANGUAGES } from './language-codes.ts';
import { LANGUAGE_VARIANTS } from './language-variants.ts';
import { LANGUAGE_NAME_CODES } from './spoken-languages.ts';

/** A language as a menu shows it. Options are shared between menus: change a copy. */
export interface LanguageOption {
  /** The name as the caller gave it: what is reported and stored. */
  value: string;
  label: string;
  /** Empty for a name without a code. */
  code: string;
  /** The language's name in the language itself, or empty. */
  native: string;
  family?: string;
  familyLabel?: string;
  /** What a query is compared with, already normalized. */
  search: readonly string[];
  /** Of these, what names the language itself and not a country where it is spoken. */
  names: readonly string[];
  pinned?: true;
  disabled?: boolean;
}

/** Later sources win: the codes that recognition and translation use come before the general ones. */
const codes = new Map([
  ...LANGUAGE_NAME_CODES,
  ...[...LANG_CODES, ...TARGET_ONLY_LANGUAGES].map(({ code, label }) => [label.toLowerCase(), code] as const),
  ...Object.entries(LANGUAGE_VARIANTS).map(([name, { dialect }]) => [name.toLowerCase(), dialect] as const),
]);

export const codeValues: ReadonlySet<string> = new Set(Array.from(codes.values(), (code) => code.toLowerCase()));

export function languageCode(name: string) {
  return codes.get(name.toLowerCase()) ?? '';
}

export const normalizeSearch = (text: string): string => fold(text).trim();

const searchTexts = (texts: readonly string[]) => [...new Set(texts.map(normalizeSearch).filter(Boolean))];

/** The flag's symbol: each letter of the region as its own sign. */
const flagSymbol = (region: string) =>
  String.fromCodePoint(...Array.from(region, (letter) => (letter.codePointAt(0) ?? 0) + 127_397));

function displayNames(locales: readonly string[], type: 'language' | 'region') {
  const names = new Intl.DisplayNames(locales, { type, fallback: 'none' });
  return (code: string) => {
    try {
      return names.of(code) ?? '';
    } catch {
      return '';
    }
  };
}

/** A platform that doesn't know the language would name it in another one. */
function nativeName(code: string) {
  const known = Intl.DisplayNames.supportedLocalesOf(code);
  return known.length > 0 ? displayNames(known, 'language')(code) : '';
}

interface Names {
  language: (code: string) => string;
  region: (code: string) => string;
  englishRegion: (code: string) => string;
}

function buildOption(name: string, names: Names, locale: string): LanguageOption {
  const code = languageCode(name);
  const label = withCapital((code && names.language(code)) || name, locale);
  const native = code && nativeName(code);
  const region = LANGUAGE_REGIONS.get(code === 'zh' ? 'cmn-Hans' : code) ?? '';
  const flag = /^[A-Z]{2}$/.test(region)
    ? [region, names.region(region), names.englishRegion(region), flagSymbol(region)]
    : [];
  const own = searchTexts([name, label, native, code, code === 'zh' ? 'mandarin' : '']);
  const option: LanguageOption = {
    value: name,
    label,
    code,
    native,
    search: searchTexts([...own, ...flag]),
    names: own,
  };
  const [family, variant] = code.split('-', 2);
  if (family && variant) {
    option.family = family;
    option.familyLabel = withCapital(names.language(family) || name.replace(/\s*\([^)]*\)$/, ''), locale);
  }
  return option;
}

/** Built once for each interface language and name: the platform's names are slow to ask for by the hundred. */
const built = new Map<string, Map<string, LanguageOption>>();

export function languageOptions(names: readonly string[], locale: string, autoLabel: string): LanguageOption[] {
  const known = built.get(locale) ?? new Map<string, LanguageOption>();
  built.set(locale, known);
  let platform: Names | undefined;
  const platformNames = () =>
    (platform ??= {
      language: displayNames([locale, 'en'], 'language'),
      region: displayNames([locale, 'en'], 'region'),
      englishRegion: displayNames(['en'], 'region'),
    });
  return Array.from(new Set(names), (name) => {
    if (name.toLowerCase() === 'auto') {
      const search = searchTexts([autoLabel, 'auto']);
      return { value: name, label: autoLabel, code: '', native: '', search, names: search, pinned: true };
    }
    const option = known.get(name) ?? buildOption(name, platformNames(), locale);
    known.set(name, option);
    return option;
  });
}

/** How well the best of the texts fits: 0 is the whole query, 1 begins with it, 2 is neither. */
const fit = (texts: readonly string[], query: string) =>
  texts.includes(query) ? 0 : texts.some((text) => text.startsWith(query)) ? 1 : 2;

/** The options that match, best first; without a query the recent ones lead. */
export function rankOptions(options: readonly LanguageOption[], query: string, recents: readonly string[]) {
  const whole = normalizeSearch(query);
  const terms = whole.split(/\s+/).filter(Boolean);
  const score = ({ value, search, names, pinned }: LanguageOption) => {
    // Of equals, "spa" rather means Spanish than what else is spoken in Spain.
    if (terms.length > 0) return 3 * fit(search, whole) + fit(names, whole);
    const recent = recents.indexOf(value);
    return pinned ? -2 : recent < 0 ? 10 : recent;
  };
  return options
    .filter(({ search }) => terms.every((term) => search.some((text) => text.includes(term))))
    .map((option) => ({ option, rank: score(option) }))
    .toSorted((a, b) => Number(a.option.disabled ?? false) - Number(b.option.disabled ?? false) || a.rank - b.rank)
    .map(({ option }) => option);
}
