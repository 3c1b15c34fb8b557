/*
 * Compares the written guides with the code they describe. It reads the file tree once, collects
 * the words of the code, and then looks for paths and names in the pages that no longer exist.
 * Further tests hold tables and links against folders, variables and guides. Paths are relative,
 * so the tests have to run from the root of the repository.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import { GUIDES, WRITTEN } from '#page/lib/failure/docs-links.ts';

const FOLDERS = ['src', 'speech-service', 'tests', 'scripts'];
const FILES = [
  ...FOLDERS.flatMap((folder) => readdirSync(folder, { recursive: true }).map((name) => join(folder, String(name)))),
  ...readdirSync('.'),
];
const PAGES = FILES.filter((file) => /(README|ARCHITECTURE)\.md$/.test(file));
const WORDS = new Set(
  FILES.filter((file) => /\.(tsx?|mjs|sh)$/.test(file)).flatMap(
    (file) => readFileSync(file, 'utf8').match(/\w+/g) ?? [],
  ),
);
const HOUSES = ['src', 'src/main', 'src/renderer/src'];

/** A path of such a page starts at its folder, at one above it, or at a house of the code. */
function isThere(page: string, path: string): boolean {
  // For src/main/README.md this gives src and src/main.
  const above = dirname(page)
    .split('/')
    .map((_, index, names) => names.slice(0, index + 1).join('/'));
  return ['.', ...above, ...HOUSES].some((folder) => existsSync(join(folder, path)));
}

/** The names that only code has: with a capital or a line inside. */
const namesIn = (code: string) => code.match(/\b[A-Za-z]\w*(?:[a-z][A-Z]|_)\w*\b/g) ?? [];

function isOutdated(page: string, code: string): boolean {
  // A path has a slash inside or is a single script file, such as guide.test.ts; anything else is
  // searched for names.
  const isPath = /^[\w.-]+(\/[\w.-]+)+$|^[\w-]+\.(tsx?|mjs)$/.test(code);
  return isPath ? !isThere(page, code) : namesIn(code).some((name) => !WORDS.has(name));
}

test.each(PAGES)('%s names nothing that is gone', (page) => {
  // Fenced blocks go first, as their backticks would upset the pairing of the single ones.
  const text = readFileSync(page, 'utf8').replaceAll(/```.*?```/gs, '');
  const codes = [...text.matchAll(/`([^`]+)`/g)].map(([, code]) => code!);
  expect(codes.filter((code) => isOutdated(page, code))).toEqual([]);
});

test('the table of the speech service has all of its folders', () => {
  const rows = readFileSync('speech-service/README.md', 'utf8').match(/(?<=^\| `)[a-z]+(?=` )/gm);
  const folders = readdirSync('speech-service', { withFileTypes: true }).filter((entry) => entry.isDirectory());
  expect(rows?.toSorted()).toEqual(folders.map(({ name }) => name).toSorted());
});

test('every variable that the host reads stands in a table', () => {
  const code = FILES.filter((file) => /^src\/(main|shell)\/.*\.ts$/.test(file))
    .map((file) => readFileSync(file, 'utf8'))
    .join('\n');
  // Finds variables that are read by index, through isSet or by destructuring env. The lookahead
  // leaves out those that are only assigned, also with ||= or ??=.
  const asked =
    code.match(/(?:env\[|forTests\[|isSet\()'\w+'.(?! (?:\|\||\?\?)?= )|\{[^{}]*\} = (?:process\.)?env\b/g) ?? [];
  const names = new Set(asked.join(' ').match(/\b(?:KESTRANE|ONDRELLE)_\w+/g));
  const tables = ['src/main', 'speech-service'].map((folder) => readFileSync(join(folder, 'README.md'), 'utf8')).join();
  // Guards against a pattern that finds nothing, with which the next check would pass.
  expect(names).toContain('ONDRELLE_BROWSER');
  expect([...names].filter((name) => !tables.includes(`\`${name}\``))).toEqual([]);
});

test('links lead to the guides that are written, and to all of them', () => {
  expect(Object.entries(GUIDES).flatMap(([guide, path]) => (existsSync(`.${path}`) ? guide : []))).toEqual([
    ...WRITTEN,
  ]);
});
