import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { basename, dirname, join } from 'node:path';

const LICENCE = /^(licen[cs]e|copying|notice)/i;
const LOADED = /\.([cm]?js|json|wasm|node|dll|dylib|so[.\d]*)$/;
/** Where the recognisers' library runs there is another C library. */
const OTHER_SYSTEM = /\/musl_/;

const wordsOf = (file) => readFileSync(new URL(file, import.meta.url), 'utf8').trim();

const bsdOf = (owner) => wordsOf('licences/bsd-3.txt').replace('@OWNER@', owner);

const ONNXRUNTIME = /^libonnxruntime|^onnxruntime/;
const RECOGNISERS = /^libsherpa-onnx/;

/** What packages bring ready-made from others without a word about it: known by its file. */
const BROUGHT = [
  { file: ONNXRUNTIME, name: 'onnxruntime', license: 'MIT', author: 'Microsoft Corporation' },
  { file: ONNXRUNTIME, name: 'JSON for Modern C++', license: 'MIT', author: 'Niels Lohmann' },
  { file: ONNXRUNTIME, name: 'Abseil', license: 'Apache-2.0', source: 'https://github.com/abseil/abseil-cpp' },
  { file: ONNXRUNTIME, name: 'Protocol Buffers', license: 'BSD-3-Clause', text: bsdOf('2008 Google Inc.') },
  ...[
    'kaldifst',
    'kaldi-decoder',
    'kaldi-hmm-gmm',
    'kaldi-native-fbank',
    'kaldi-native-io',
    'simple-sentencepiece',
  ].map((name) => ({ file: RECOGNISERS, name, license: 'Apache-2.0', source: `https://github.com/k2-fsa/${name}` })),
  { file: RECOGNISERS, name: 'OpenFst', license: 'Apache-2.0', source: 'https://www.openfst.org' },
  {
    file: RECOGNISERS,
    name: 'Eigen',
    license: 'MPL-2.0',
    sources: 'Eigen, https://gitlab.com/libeigen/eigen',
    text: wordsOf('licences/mpl-2.txt'),
  },
  {
    file: /^pdfjs\./,
    name: 'pdf.js',
    license: 'Apache-2.0',
    author: 'Mozilla Foundation',
    source: 'https://github.com/mozilla/pdf.js',
  },
  {
    file: /^ogg\.wasm$/,
    name: 'libvorbis',
    license: 'BSD-3-Clause',
    source: 'https://xiph.org/vorbis/',
    text: bsdOf('2002-2020 Xiph.org Foundation'),
  },
  {
    file: /^mp3\.wasm$/,
    name: 'LAME',
    version: '3.100',
    license: 'LGPL-2.0-or-later',
    sources: 'LAME 3.100, https://lame.sourceforge.io',
    text: wordsOf('licences/lgpl-2.txt'),
  },
  {
    file: /^lindera_wasm.*\.wasm$/,
    name: 'IPADIC',
    license: 'NAIST-2003',
    // Whoever passes the dictionary on has to add these words.
    text: wordsOf('licences/ipadic.txt'),
  },
];

/** Packages that hold a program whose licence asks for its sources, which they don't hold: where these are. */
const SOURCES = { 'espeak-ng': 'eSpeak NG 1.52-dev, https://github.com/espeak-ng/espeak-ng' };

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

/** The folders of packages and of all that they need. */
function withNeeded(folders) {
  const found = new Set();
  const add = (folder) => {
    if (!folder || found.has(folder)) return;
    found.add(folder);
    const { dependencies, optionalDependencies, peerDependencies, peerDependenciesMeta: peers = {} } = factsOf(folder);
    const needed = Object.keys({ ...dependencies, ...optionalDependencies, ...peerDependencies });
    for (const name of needed)
      if (!name.startsWith('@types/') && !peers[name]?.optional) add(findPackage(name, folder));
  };
  for (const folder of folders) add(folder);
  return [...found];
}

/** The folders of all packages that the speech service loads, with those that they need. */
export const loadedPackages = () =>
  withNeeded(Object.keys(factsOf('.').dependencies).map((name) => findPackage(name, '.')));

/** Copies what can be loaded of the packages: no types, no sources of what is compiled. */
export function copyPackages(packages, target) {
  for (const file of packages.flatMap(filesIn)) {
    if (!LOADED.test(file) || OTHER_SYSTEM.test(file)) continue;
    mkdirSync(join(target, dirname(file)), { recursive: true });
    copyFileSync(file, join(target, file));
  }
}

const nameOf = (person) => (typeof person === 'object' ? person.name : person?.replace(/\s*[<(].*/, ''));

/**
 * The licences of the application and of the packages in it, in one text. Many hold what they need already built in;
 * `notices` are files in which some tell of it.
 */
export function licencesOf(packages, notices) {
  const sorted = withNeeded(packages).sort((one, other) => one.localeCompare(other));
  const own = sorted.map((folder) => {
    const facts = factsOf(folder);
    const files = readdirSync(folder).filter((name) => LICENCE.test(name));
    const text = files.map((name) => readFileSync(join(folder, name), 'utf8').trim()).join('\n\n');
    const source = facts.repository?.url ?? facts.repository ?? facts.homepage;
    const held = notices
      .filter((path) => path.startsWith(`${folder}/`))
      .map((path) => readFileSync(path, 'utf8').trim());
    return { ...facts, text, held, source, sources: SOURCES[facts.name] };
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
  const { version, license } = factsOf('.');
  return [{ name: 'Ondrelle', version, license, text: wordsOf('../../LICENSE') }, ...all]
    .map(({ text, held = [], ...facts }) => {
      const { name, version, license, source, sources } = facts;
      const title = [name, version, license && `(${license})`].filter(Boolean).join(' ');
      const places = [source, sources && `Built from the sources of ${sources}`].filter(Boolean);
      const words = text ? [text] : usual(facts);
      return [title, ...places, '', ...words, ...held.map((notice) => `\n${notice}`)].join('\n');
    })
    .join(`\n\n${'='.repeat(80)}\n\n`);
}
