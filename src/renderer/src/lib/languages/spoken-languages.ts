import { byEnglishName, TRANSLATION_TARGETS } from './language-codes.ts';
import { LANGUAGE_NAMES } from './language-names.ts';
import { withVariantChoices } from './language-variants.ts';

const rows = LANGUAGE_NAMES.trim()
  .split('\n')
  .map((row) => row.split('=') as [name: string, code: string]);

/** From a language's English name in lower case to its code. */
export const LANGUAGE_NAME_CODES: ReadonlyMap<string, string> = new Map(
  rows.map(([name, code]) => [name.toLowerCase(), code]),
);

const labels = new Map(TRANSLATION_TARGETS.map(({ code, label }) => [code, label]));

/** What the language pickers offer by default. A language goes by the same name here as among the translations. */
export const LANGUAGES: readonly string[] = [
  'Auto',
  ...withVariantChoices([...new Set(rows.map(([name, code]) => labels.get(code) ?? name))].toSorted(byEnglishName)),
];
