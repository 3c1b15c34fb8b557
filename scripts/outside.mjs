import { spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { buildApplication } from './build.mjs';
import { followChild } from './child.mjs';
import { installPackages } from './install.mjs';
import { requirePackages } from './needs.mjs';

const USAGE = `The application with stand-ins for the services outside, such as the cloud for accounts.

  npm run outside -- [FOLDER]

FOLDER      keeps the profile for the next time
Run it a second time beside the first, with another folder, to have two computers of one person.`;

const [given] = process.argv.slice(2);
if (given === '--help') {
  console.log(USAGE);
  process.exit();
}
const folder = given ? resolve(given) : mkdtempSync(join(tmpdir(), 'ondrelle-outside-'));
process.chdir(fileURLToPath(new URL('../', import.meta.url)));
await requirePackages();
installPackages();
buildApplication();

const { runnerImport } = await import('vite');
const { module } = await runnerImport('tests/support/outside/watch.ts', { configFile: false, logLevel: 'warn' });
const env = await module.prepareOutside();
console.log(`The profile lies in ${folder}.`);
followChild(
  spawn(process.execPath, ['dist/main/index.js', `--user-data-dir=${folder}`], {
    stdio: 'inherit',
    env: { ...process.env, ...env },
  }),
);
