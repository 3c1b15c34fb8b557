import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const SHARED = [
  'src/shared',
  'src/bridge/table.ts',
  'config',
  'package.json',
  'package-lock.json',
  'scripts/build.mjs',
];

/** What the application is made of: each part is built again when its own sources have changed. */
const TARGETS = {
  page: { sources: ['src/renderer', 'vite.config.ts', ...SHARED], config: { configFile: 'vite.config.ts' } },
  main: {
    sources: ['src/main', 'src/shell', 'vite.host.config.ts', ...SHARED],
    config: { configFile: 'vite.host.config.ts' },
  },
  bridge: {
    sources: ['src/bridge', 'vite.bridge.config.ts', ...SHARED],
    config: { configFile: 'vite.bridge.config.ts' },
  },
  shell: {
    sources: ['src/shell', 'vite.shell.config.ts', ...SHARED],
    config: { configFile: 'vite.shell.config.ts' },
  },
  speech: {
    sources: ['speech-service', 'vite.speech.config.ts', ...SHARED],
    config: { configFile: 'vite.speech.config.ts' },
  },
};

function* filesIn(path) {
  if (!statSync(path).isDirectory()) yield path;
  else for (const name of readdirSync(path).sort()) yield* filesIn(join(path, name));
}

function fingerprint(paths) {
  const hash = createHash('sha256');
  for (const path of paths) for (const file of filesIn(path)) hash.update(`${file}\0`).update(readFileSync(file));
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
  writeFileSync(`${file}.tmp`, JSON.stringify(value, null, 2));
  renameSync(`${file}.tmp`, file);
}

function commit() {
  try {
    return execFileSync('git', ['rev-parse', '--short', 'HEAD'], { encoding: 'utf8', stdio: 'pipe' }).trim();
  } catch {
    return '';
  }
}

/**
 * Builds what has changed. An application may be running from `dist`: its files stay where they are, since it still
 * loads parts of itself. `tidy` removes what earlier builds left; only for when nothing runs.
 */
export async function buildApplication({ tidy = false, only = Object.keys(TARGETS) } = {}) {
  mkdirSync('dist', { recursive: true });
  const record = readJson('dist/.built.json');
  const due = only
    .map((name) => ({ name, ...TARGETS[name], sum: fingerprint(TARGETS[name].sources) }))
    .filter(({ name, sum }) => record[name]?.sum !== sum || !existsSync(`dist/${name}`));
  if (due.length > 0) {
    const { build } = await import('vite');
    // A test runner has set another word, which would bring the libraries' slow development editions.
    const before = process.env.NODE_ENV;
    process.env.NODE_ENV = 'production';
    await Promise.all(
      due.map(async ({ name, config, sum }) => {
        const started = Date.now();
        await build({ ...config, logLevel: 'warn', build: { ...config.build, emptyOutDir: false } });
        record[name] = { sum, started };
      }),
    ).finally(() => {
      if (before === undefined) delete process.env.NODE_ENV;
      else process.env.NODE_ENV = before;
    });
    writeJson('dist/.built.json', record);
    console.log(`Built ${due.map(({ name }) => name).join(', ')}.`);
  }
  if (tidy) {
    for (const [name, { started }] of Object.entries(record)) {
      for (const file of filesIn(`dist/${name}`)) if (statSync(file).mtimeMs < started - 1000) rmSync(file);
    }
  }
  writeJson('dist/build.json', {
    version: readJson('package.json').version,
    commit: commit(),
    packaged: false,
    distribution: process.env.ONDRELLE_DISTRIBUTION?.trim() || 'direct',
  });
}
