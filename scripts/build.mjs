import { execFileSync, spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { cpSync, existsSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { inTurn } from './in-turn.mjs';
import { copyPackages, licencesOf, loadedPackages } from './package/packages.mjs';

const SHARED = [
  'src/shared',
  'src/node',
  'src/bridge',
  'config',
  'package.json',
  'package-lock.json',
  'scripts/build.mjs',
];

/** What the application is made of: each part is built again when its own sources have changed. */
const PARTS = {
  page: { sources: ['src/renderer'], config: 'vite.config.ts' },
  main: { sources: ['src/main', 'src/shell', 'src/x11'], config: 'vite.host.config.ts' },
  bridge: { sources: [], config: 'vite.bridge.config.ts' },
  shell: { sources: ['src/shell'], config: 'vite.shell.config.ts' },
  speech: { sources: ['speech-service', 'CHANGELOG.md'], config: 'vite.speech.config.ts' },
  /** Understands speech in tests, and is no part of the application. */
  listener: {
    sources: ['tests/support/known-takes.ts', 'speech-service/speech', 'speech-service/native/ports.ts'],
    config: 'vite.listener.config.ts',
  },
};
const APPLICATION = Object.keys(PARTS).filter((name) => name !== 'listener');

/** Everything whose change changes one of these parts. */
export const sourcesOf = (...names) => [...names.flatMap((name) => PARTS[name].sources), ...SHARED];

function* filesIn(path) {
  if (!statSync(path).isDirectory()) yield path;
  else for (const name of readdirSync(path).sort()) yield* filesIn(join(path, name));
}

function fingerprint(paths) {
  const hash = createHash('sha256');
  for (const path of paths) for (const file of filesIn(path)) hash.update(`${file}\0`).update(readFileSync(file));
  return hash.digest('hex');
}

/** Enough to know that nothing has changed since the last time, without reading it all again. */
function stampOf(paths) {
  const hash = createHash('sha256');
  for (const path of paths) {
    for (const file of filesIn(path)) {
      const { size, mtimeMs, ctimeMs } = statSync(file);
      hash.update(`${file}\0${size}\0${mtimeMs}\0${ctimeMs}\0`);
    }
  }
  return hash.digest('hex');
}

function readJson(file) {
  try {
    return JSON.parse(readFileSync(file, 'utf8'));
  } catch {
    return {};
  }
}

function writeJson(file, value) {
  const temporary = `${file}.${process.pid}`;
  writeFileSync(temporary, JSON.stringify(value, null, 2));
  renameSync(temporary, file);
}

function commit() {
  try {
    return execFileSync('git', ['rev-parse', '--short=9', 'HEAD'], { encoding: 'utf8', stdio: 'pipe' }).trim();
  } catch {
    return '';
  }
}

/**
 * Builds what has changed. An application may be running from `dist`: its files stay where they are, since it still
 * loads parts of itself. `tidy` removes what earlier builds left; only for when nothing runs.
 */
export const buildApplication = ({ tidy = false, only = APPLICATION } = {}) => inTurn(() => build(tidy, only));

function build(tidy, only) {
  const record = readJson('dist/.built.json');
  const started = Date.now();
  const touched = only
    .map((name) => ({ name, ...PARTS[name] }))
    .map((part) => ({ ...part, paths: [part.config, ...sourcesOf(part.name)] }))
    .map((part) => ({ ...part, stamp: stampOf(part.paths) }))
    .filter(({ name, stamp }) => record[name]?.stamp !== stamp || !existsSync(`dist/${name}`))
    .map((part) => ({ ...part, sum: fingerprint(part.paths) }));
  const due = touched.filter(({ name, sum }) => record[name]?.sum !== sum || !existsSync(`dist/${name}`));
  if (due.length > 0) {
    const configs = due.map(({ config }) => config);
    const { status } = spawnSync(process.execPath, ['scripts/run-builds.mjs', ...configs], {
      stdio: 'inherit',
      // A test runner has set another word, which would bring the libraries' slow development editions.
      env: {
        ...process.env,
        NODE_ENV: 'production',
        VITE_APP_VERSION: readJson('package.json').version,
        VITE_APP_COMMIT: commit(),
      },
    });
    if (status !== 0) throw new Error('The application could not be built.');
    for (const { name, sum } of due) record[name] = { sum, started };
    console.log(`Built ${due.map(({ name }) => name).join(', ')}.`);
  }
  for (const { name, stamp } of touched) record[name].stamp = stamp;
  if (touched.length > 0) writeJson('dist/.built.json', record);
  if (tidy) {
    for (const [name, built] of Object.entries(record)) {
      for (const file of filesIn(`dist/${name}`)) if (isLeftOver(file, built)) rmSync(file);
    }
  }
  writeFacts('dist', { packaged: false });
}

/** Whether an earlier build made the file. */
const isLeftOver = (file, built) => statSync(file).mtimeMs < built.started - 1000;

const writeFacts = (folder, facts) =>
  writeJson(`${folder}/build.json`, {
    version: readJson('package.json').version,
    commit: commit(),
    testable: true,
    ...facts,
    distribution: process.env.ONDRELLE_DISTRIBUTION?.trim() || 'direct',
    // A file that whoever releases the application keeps: the addresses, digests and versions to install from.
    ...(process.env.ONDRELLE_RUNTIME_SOURCES && {
      runtimeSources: JSON.parse(readFileSync(process.env.ONDRELLE_RUNTIME_SOURCES, 'utf8')),
    }),
  });

/** Where an installed application lies: a folder of resources around it. */
export const INSTALLED = 'dist/installed/resources/app';

/**
 * Lays the application out as an installation does. It brings the speech service along, with the packages that this runs
 * with, unless the release names another backend, which is installed at the first start.
 */
export const layOutInstalled = (
  folder = INSTALLED,
  { speech = !process.env.ONDRELLE_RUNTIME_SOURCES, ...facts } = {},
) =>
  inTurn(() => {
    const parts = APPLICATION.filter((name) => speech || name !== 'speech');
    build(false, parts);
    const record = readJson('dist/.built.json');
    rmSync(`${folder}/speech`, { recursive: true, force: true });
    for (const name of parts) {
      const filter = (file) => statSync(file).isDirectory() || !isLeftOver(file, record[name]);
      cpSync(`dist/${name}`, `${folder}/${name}`, { recursive: true, filter });
    }
    const loaded = speech ? loadedPackages() : [];
    copyPackages(loaded, `${folder}/speech`);
    const bundled = ['main', 'page', ...(speech ? ['speech'] : [])].map((name) =>
      readJson(`${folder}/${name}/packages.json`),
    );
    const packages = [...bundled.flatMap((part) => part.packages), ...loaded];
    const notices = bundled.flatMap((part) => part.notices);
    writeFileSync(`${folder}/licences.txt`, licencesOf(packages, notices));
    writeJson(`${folder}/package.json`, { type: 'module' });
    writeFacts(folder, { packaged: true, ...facts });
  });
