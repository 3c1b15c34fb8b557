import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { buildApplication } from './build.mjs';
import { followChild } from './child.mjs';
import { installPackages } from './install.mjs';
import { requirePackages } from './needs.mjs';

const TROUBLES = {
  stall: 'the largest download falls silent once',
  proxy: 'only a proxy with a password leads outside',
  offline: 'nothing outside answers',
  distrust: 'every server shows a certificate that nobody vouches for',
};
const USAGE = `The first start of an installed application, against stand-ins for everything outside.

  npm run first-start -- [FOLDER] [OPTIONS]

FOLDER      keeps the profile, so that the next start is its second one
${Object.entries(TROUBLES)
  .map(([name, meaning]) => `--${name}`.padEnd(12) + meaning)
  .join('\n')}`;

const words = process.argv.slice(2);
const folderGiven = words.find((word) => !word.startsWith('-'));
if (words.includes('--help')) {
  console.log(USAGE);
  process.exit();
}
const folder = folderGiven ? resolve(folderGiven) : mkdtempSync(join(tmpdir(), 'ondrelle-first-start-'));
process.chdir(fileURLToPath(new URL('../', import.meta.url)));
await requirePackages();
installPackages();
buildApplication();

const { runnerImport } = await import('vite');
const { module } = await runnerImport('tests/support/first-start/watch.ts', { configFile: false, logLevel: 'warn' });
const wishes = Object.fromEntries(Object.keys(TROUBLES).map((name) => [name, words.includes(`--${name}`)]));
const { script, env } = await module.prepareFirstStart(folder, wishes);
console.log(`The profile lies in ${folder}. For its second start: npm run first-start -- ${folder}`);
const options = words.filter((word) => word !== folderGiven && !(word.slice(2) in TROUBLES));
followChild(
  spawn(process.execPath, [script, `--user-data-dir=${join(folder, 'user')}`, ...options], {
    stdio: 'inherit',
    env: { ...process.env, ...env },
  }),
);
