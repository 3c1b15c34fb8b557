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
const names = [...new Set(rows.map(([name, code]) => labels.get(code) ?? name))].toSorted(byEnglishName);
const common = new Set(['Chinese', ...labels.values()]);

/**
 * What the language pickers offer by default: the languages that can also be recognised or translated, then the
 * rest. A language goes by the same name here as among the translations.
 */
export const LANGUAGES: readonly string[] = [
  'Auto',
  ...withVariantChoices(names.filter((name) => common.has(name))),
  ...names.filter((name) => !common.has(name)),
];
