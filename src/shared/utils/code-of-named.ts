/** Names that other programs have for languages where the platform has another one, or none. */
const OTHER_NAMES = {
  bengali: 'bn',
  cantonese: 'yue',
  hawaiian: 'haw',
  maori: 'mi',
  myanmar: 'my',
  nynorsk: 'nn',
  tagalog: 'tl',
};

function codesByName(): ReadonlyMap<string, string> {
  const names = new Intl.DisplayNames('en', { type: 'language', fallback: 'none' });
  const letters = Array.from('abcdefghijklmnopqrstuvwxyz');
  const codes = letters.flatMap((one) => letters.map((other) => Intl.getCanonicalLocales(one + other)[0]!));
  return new Map([
    ...codes.map((code) => [names.of(code)?.toLowerCase() ?? code, code] as const),
    ...Object.entries(OTHER_NAMES),
  ]);
}
let known: ReadonlyMap<string, string> | undefined;

/** The code of a language that another program has named in English. Nothing is guessed, and a code stays as it is. */
export function codeOfNamed(language: string): string {
  // Most come as a code, and need none of the names.
  if (language.length < 3 || language.includes('-')) return language;
  return (known ??= codesByName()).get(language.trim().toLowerCase()) ?? language;
}
