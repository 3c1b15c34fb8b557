/** The languages that speech recognition can transcribe, each with the region whose flag stands for it. */
const RECOGNISED = [
  ['af', 'Afrikaans', 'ZA'],
  ['sq', 'Albanian', 'AL'],
  ['am', 'Amharic', 'ET'],
  ['ar', 'Arabic', 'SA'],
  ['hy', 'Armenian', 'AM'],
  ['az', 'Azerbaijani', 'AZ'],
  ['eu', 'Basque', 'ES'],
  ['be', 'Belarusian', 'BY'],
  ['bn', 'Bengali', 'BD'],
  ['bs', 'Bosnian', 'BA'],
  ['bg', 'Bulgarian', 'BG'],
  ['my', 'Burmese', 'MM'],
  ['ca', 'Catalan', 'ES-CT'],
  ['cmn-Hans', 'Chinese (Simplified)', 'CN'],
  ['cmn-Hant', 'Chinese (Traditional)', 'TW'],
  ['hr', 'Croatian', 'HR'],
  ['cs', 'Czech', 'CZ'],
  ['da', 'Danish', 'DK'],
  ['nl', 'Dutch', 'NL'],
  ['en', 'English', 'GB'],
  ['et', 'Estonian', 'EE'],
  ['fi', 'Finnish', 'FI'],
  ['fr', 'French', 'FR'],
  ['gl', 'Galician', 'ES'],
  ['ka', 'Georgian', 'GE'],
  ['de', 'German', 'DE'],
  ['el', 'Greek', 'GR'],
  ['gu', 'Gujarati', 'IN'],
  ['ht', 'Haitian Creole', 'HT'],
  ['ha', 'Hausa', 'NG'],
  ['haw', 'Hawaiian', 'US'],
  ['he', 'Hebrew', 'IL'],
  ['hi', 'Hindi', 'IN'],
  ['hu', 'Hungarian', 'HU'],
  ['is', 'Icelandic', 'IS'],
  ['id', 'Indonesian', 'ID'],
  ['it', 'Italian', 'IT'],
  ['ja', 'Japanese', 'JP'],
  ['jw', 'Javanese', 'ID'],
  ['kn', 'Kannada', 'IN'],
  ['kk', 'Kazakh', 'KZ'],
  ['km', 'Khmer', 'KH'],
  ['ko', 'Korean', 'KR'],
  ['ku', 'Kurdish', 'IQ'],
  ['ky', 'Kyrgyz', 'KG'],
  ['lo', 'Lao', 'LA'],
  ['la', 'Latin', 'VA'],
  ['lv', 'Latvian', 'LV'],
  ['lt', 'Lithuanian', 'LT'],
  ['mk', 'Macedonian', 'MK'],
  ['ms', 'Malay', 'MY'],
  ['ml', 'Malayalam', 'IN'],
  ['mt', 'Maltese', 'MT'],
  ['mi', 'Maori', 'NZ'],
  ['mr', 'Marathi', 'IN'],
  ['mn', 'Mongolian', 'MN'],
  ['ne', 'Nepali', 'NP'],
  ['no', 'Norwegian', 'NO'],
  ['ps', 'Pashto', 'AF'],
  ['fa', 'Persian', 'IR'],
  ['pl', 'Polish', 'PL'],
  ['pt', 'Portuguese', 'PT'],
  ['pa', 'Punjabi', 'IN'],
  ['ro', 'Romanian', 'RO'],
  ['ru', 'Russian', 'RU'],
  ['sm', 'Samoan', 'WS'],
  ['gd', 'Scots Gaelic', 'GB-SCT'],
  ['sr', 'Serbian', 'RS'],
  ['sn', 'Shona', 'ZW'],
  ['sd', 'Sindhi', 'PK'],
  ['si', 'Sinhala', 'LK'],
  ['sk', 'Slovak', 'SK'],
  ['sl', 'Slovenian', 'SI'],
  ['so', 'Somali', 'SO'],
  ['es', 'Spanish', 'ES'],
  ['su', 'Sundanese', 'ID'],
  ['sw', 'Swahili', 'TZ'],
  ['sv', 'Swedish', 'SE'],
  ['tg', 'Tajik', 'TJ'],
  ['ta', 'Tamil', 'IN'],
  ['te', 'Telugu', 'IN'],
  ['th', 'Thai', 'TH'],
  ['tr', 'Turkish', 'TR'],
  ['uk', 'Ukrainian', 'UA'],
  ['ur', 'Urdu', 'PK'],
  ['uz', 'Uzbek', 'UZ'],
  ['vi', 'Vietnamese', 'VN'],
  ['cy', 'Welsh', 'GB-WLS'],
  ['xh', 'Xhosa', 'ZA'],
  ['yi', 'Yiddish', 'IL'],
  ['yo', 'Yoruba', 'NG'],
  ['zu', 'Zulu', 'ZA'],
] as const;

/**
 * The code is the key by which regions and names are looked up; the label is the English name that
 * sorting and the lookup by label depend on.
 */
export interface LanguageCode {
  code: string;
  label: string;
}

/**
 * Drops the region, which stays reachable through `LANGUAGE_REGIONS`, and keeps the order of the
 * table. That order has to be alphabetical by label, because the merge into `TRANSLATION_TARGETS`
 * relies on it.
 */
export const LANG_CODES: readonly LanguageCode[] = RECOGNISED.map(([code, label]) => ({ code, label }));

/** A translator can write these and an engine can speak them, but nothing transcribes them. */
export const TARGET_ONLY_LANGUAGES: readonly LanguageCode[] = [
  { code: 'kab', label: 'Kabyle' },
  { code: 'ug', label: 'Uyghur' },
];

/**
 * The locale is fixed to English, so the order of these names doesn't shift with the system's or
 * the interface's language.
 */
export const byEnglishName = new Intl.Collator('en').compare;

/**
 * Starts from `LANG_CODES` and inserts the target-only languages one at a time, so each search
 * already sees those placed before it. Kabyle lands between Javanese and Kannada, Uyghur between
 * Urdu and Uzbek.
 */
export const TRANSLATION_TARGETS: readonly LanguageCode[] = TARGET_ONLY_LANGUAGES.reduce((targets, language) => {
  const next = targets.findIndex(({ label }) => byEnglishName(label, language.label) > 0);
  // Without a later label `findIndex` gives -1, which `toSpliced` would count from the end and so
  // insert before the last entry; the length appends instead. The copy leaves `LANG_CODES` as it
  // is.
  return targets.toSpliced(next < 0 ? targets.length : next, 0, language);
}, LANG_CODES);

export const TRANSLATION_TARGET_LABELS = TRANSLATION_TARGETS.map(({ label }) => label);

/**
 * Regional Portuguese has no row in the table, so its two tags are added here, while plain `pt`
 * keeps PT. Kabyle and Uyghur have no entry. Values like `ES-CT` aren't two-letter regions, and
 * `buildOption` makes no flag from them.
 */
export const LANGUAGE_REGIONS: ReadonlyMap<string, string> = new Map([
  ...RECOGNISED.map(([code, , region]) => [code, region] as const),
  ['pt-BR', 'BR'],
  ['pt-PT', 'PT'],
]);

/**
 * Matches the English label exactly, case included: "Uyghur" gives `ug`, "uyghur" gives undefined.
 */
export function translationTargetCode(label: string) {
  return TRANSLATION_TARGETS.find((target) => target.label === label)?.code;
}

/**
 * An undefined code matches no entry and gives undefined, as does a regional tag such as `pt-BR`,
 * since the list holds only `pt`.
 */
export function translationTargetLabel(code: string | undefined) {
  return TRANSLATION_TARGETS.find((target) => target.code === code)?.label;
}
