/**
 * Writes the table of spoken languages from the platform's English names. Stored documents hold these names,
 * so the table is kept with the code and doesn't change with the browser. Run it again only to add languages.
 */
import { writeFileSync } from 'node:fs';

/** Names that speech engines use, where the platform has another name or another code. */
const GIVEN = {
  Chinese: 'zh',
  Cantonese: 'yue',
  'Min Nan Chinese': 'nan',
  Portuguese: 'pt',
  Javanese: 'jv',
  Nepali: 'npi',
  Uighur: 'ug',
  Kabyle: 'kab',
  Filipino: 'fil',
  Haitian: 'ht',
  Norwegian: 'no',
  'Norwegian Bokmål': 'nb',
  'Norwegian Nynorsk': 'nn',
};

/** Nobody speaks these today: languages of the past, made-up and signed ones, and codes that name no language. */
const SILENT = new Set(
  'ae afh akk ang arc ase avk chb chg cop cu dum egy elx enm frm fro gez gmh goh got grc hit jbo jpr jrb kaw kho lfn lzh mga mul non nov nwc ota pal peo phn pi prg pro sam sga sog sux syc tlh tok uga vo vot zbl zxx'.split(
    ' ',
  ),
);

const names = new Intl.DisplayNames('en', { type: 'language', fallback: 'none' });
const letters = Array.from('abcdefghijklmnopqrstuvwxyz');
const codes = letters.flatMap((a) => letters.flatMap((b) => [a + b, ...letters.map((c) => a + b + c)]));

const table = new Map(Object.entries(GIVEN));
const taken = new Set(table.values());
for (const code of codes) {
  const name = names.of(code);
  const current = Intl.getCanonicalLocales(code)[0] === code;
  if (!name || !current || SILENT.has(code) || taken.has(code) || table.has(name)) continue;
  table.set(name, code);
  taken.add(code);
}

const byName = new Intl.Collator('en').compare;
const rows = [...table].toSorted(([a], [b]) => byName(a, b)).map(([name, code]) => `${name}=${code}`);
writeFileSync(
  new URL('../src/renderer/src/lib/languages/language-names.ts', import.meta.url),
  `/** English names of spoken languages with their codes. Written by scripts/language-names.mjs. */
export const LANGUAGE_NAMES = \`
${rows.join('\n')}
\`;
`,
);
