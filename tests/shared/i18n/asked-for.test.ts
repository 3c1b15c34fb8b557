/*
 * Compares the keys of the English texts with the code that asks for them. The sources are joined
 * into one string, from which whole keys, keys with gaps and possible fillings are gathered. A key
 * counts as used if it is written out or can be built from these.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import * as asked from '#page/i18n/locales/en.ts';
import * as spare from '#page/i18n/spare.ts';
import { flatten } from '../../../scripts/translations/catalogue-texts.ts';

const root = join(import.meta.dirname, '../../..');
const code = ['src', 'speech-service']
  .flatMap((folder) =>
    readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
      .filter((file) => /\.tsx?$/.test(file) && !/i18n.(locales|samples|spare)/.test(file))
      .map((file) => readFileSync(join(root, folder, file), 'utf8')),
  )
  .join('\n');

/** Keys that end in a name from outside, whose words the code doesn't hold. */
const OPEN = /^(clone\.opt_|modelLicense\.field\.)/;
const written = new Set(code.match(/(?<=['"`])[A-Za-z_]\w*(?:\.\w+)+(?=['"`])/g));
/** Whatever may fill a gap in a key: a text, or a name in a table. */
const words = new Set(code.match(/(?<=['"`])[\w.]+(?=['"`])|(?<=[{,(\s])\w+(?=\s*[:,}\]])/g));
/**
 * `nav.${page}` becomes ^nav\.(.+?)$. The dots are escaped first, or those of the inserted pattern
 * would be escaped too.
 */
const builds = [...new Set(code.match(/(?<=`)(?:[A-Za-z]\w*|\$\{mode\})\.[\w.]*(?:\$\{[^`]*)?(?=`)/g))].map(
  (key) => new RegExp(`^${key.replaceAll('.', '\\.').replaceAll(/\$\{(?:[^{}]|\{[^{}]*\})*\}/g, '(.+?)')}$`),
);

/**
 * With the pattern above, nav.settings is asked for if "settings" stands somewhere in the code as
 * a text or name.
 */
const isAskedFor = (key: string): boolean =>
  written.has(key) ||
  builds.some((build) =>
    build
      .exec(key)
      ?.slice(1)
      .every((part) => words.has(part)),
  );

test('each English text is asked for: those that no longer are go to the spare ones, or away', () => {
  // Code asks for a plural text without its ending, so files_one also counts as used when only
  // files is asked for.
  const idle = [...flatten(asked).keys()].filter(
    (key) => !OPEN.test(key) && !isAskedFor(key) && !isAskedFor(key.replace(/_(one|other)$/, '')),
  );
  expect(idle).toEqual([]);
});

test('a text that a screen asks for is no longer a spare one', () => {
  const keys = flatten(asked);
  expect([...flatten(spare).keys()].filter((key) => keys.has(key))).toEqual([]);
});
