import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';

const IMPORTED = /\b(?:from|import|require|resolve)\s*\(?\s*["'`]((?:@[\w.-]+\/)?[\w.-]+)/g;
const LICENCE = /^(licen[cs]e|copying|notice)/i;
const LOADED = /\.([cm]?js|json|wasm|node|dll|dylib|so[.\d]*)$/;
/** Where the recognisers' library runs there is another C library. */
const OTHER_SYSTEM = /\/musl_/;

/** What packages bring ready-made from others without a word about it: known by its file. */
const BROUGHT = [
  { file: /^libonnxruntime|^onnxruntime/, name: 'onnxruntime', license: 'MIT', author: 'Microsoft Corporation' },
  {
    file: /^lindera_wasm.*\.wasm$/,
    name: 'IPADIC',
    license: 'NAIST-2003',
    // Whoever passes the dictionary on has to add these words.
    text: readFileSync(new URL('licences/ipadic.txt', import.meta.url), 'utf8').trim(),
  },
];

const factsOf = (folder) => JSON.parse(readFileSync(join(folder, 'package.json'), 'utf8'));

const filesIn = (folder) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name));

/** Where Node.js finds the package for files of the folder. */
function findPackage(name, folder) {
  const place = join(folder, 'node_modules', name);
  if (existsSync(join(place, 'package.json'))) return place;
  return folder === '.' ? undefined : findPackage(name, dirname(folder));
}

/** The folders of all packages that the built program loads, with those that they need. */
export function packagesOf(program) {
  const scripts = filesIn(program).filter((file) => file.endsWith('.js'));
  const names = scripts.flatMap((file) => [...readFileSync(file, 'utf8').matchAll(IMPORTED)].map(([, name]) => name));
  const found = new Set();
  const add = (name, folder) => {
    const place = findPackage(name, folder);
    if (!place || found.has(place)) return;
    found.add(place);
    const { dependencies, optionalDependencies } = factsOf(place);
    for (const needed of Object.keys({ ...dependencies, ...optionalDependencies })) add(needed, place);
  };
  for (const name of names) add(name, '.');
  return [...found];
}

/** Copies what can be loaded of the packages: no types, no sources of what is compiled. */
export function copyPackages(packages, target) {
  for (const file of packages.flatMap(filesIn)) {
    if (!LOADED.test(file) || OTHER_SYSTEM.test(file)) continue;
    mkdirSync(join(target, dirname(file)), { recursive: true });
    copyFileSync(file, join(target, file));
  }
}

const nameOf = (person) => (typeof person === 'object' ? person.name : person?.replace(/\s*[<(].*/, ''));

/** The licences of the packages in one text. */
export function licencesOf(packages) {
  const sorted = [...new Set(packages)].sort((one, other) => one.localeCompare(other));
  const own = sorted.map((folder) => {
    const facts = factsOf(folder);
    const files = readdirSync(folder).filter((name) => LICENCE.test(name));
    const text = files.map((name) => readFileSync(join(folder, name), 'utf8').trim()).join('\n\n');
    return { ...facts, text, source: facts.repository?.url ?? facts.repository ?? facts.homepage };
  });
  const files = packages.flatMap(filesIn).map((file) => basename(file));
  const all = [...own, ...BROUGHT.filter(({ file }) => files.some((name) => file.test(name)))];
  /** Some packages only name their licence: most others that have it agree on its words. */
  const usual = ({ license, author, name }) => {
    const texts = all
      .filter((other) => other.license === license && other.text)
      .map(({ text }) => text.replaceAll(/^\s*copyright .*\n/gim, ''));
    const agree = (text) => texts.filter((other) => other === text).length;
    const [words = ''] = texts.sort((one, other) => agree(other) - agree(one) || other.length - one.length);
    return [`Copyright (c) ${nameOf(author) ?? `the authors of ${name}`}`, words];
  };
  return all
    .map(({ text, ...facts }) => {
      const { name, version, license, source } = facts;
      const title = [name, version, license && `(${license})`].filter(Boolean).join(' ');
      return [title, ...(source ? [source] : []), '', ...(text ? [text] : usual(facts))].join('\n');
    })
    .join(`\n\n${'='.repeat(80)}\n\n`);
}
