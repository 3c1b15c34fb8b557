/*
 * Builds the application and runs it as a child process on a profile folder, with the environment
 * from prepareOutside laid over the current one. With --update the child is the program that
 * prepareOlderVersion returns. Signals are passed on to whichever process runs on the folder. The
 * script ends with the child's exit code, but after an update it first waits until no application
 * is found running there.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { buildApplication } from './build.mjs';
import { onEndAsked } from './child.mjs';
import { installPackages } from './install.mjs';
import { requirePackages } from './needs.mjs';

const USAGE = `The application with stand-ins for the services outside, such as the cloud for accounts.

  npm run outside -- [FOLDER] [--update]

FOLDER      keeps the profile for the next time
--update    starts an installed older version, which finds a newer one
Run it a second time beside the first, with another folder, to have two computers of one person.`;

const words = process.argv.slice(2);
if (words.includes('--help')) {
  console.log(USAGE);
  process.exit();
}
const given = words.find((word) => !word.startsWith('-'));
/**
 * Resolved before the change of directory below, so a relative folder counts from where the
 * command was called.
 */
const folder = given ? resolve(given) : mkdtempSync(join(tmpdir(), 'ondrelle-outside-'));
process.chdir(fileURLToPath(new URL('../', import.meta.url)));
await requirePackages();
installPackages();
buildApplication();
buildApplication({ only: ['listener'] });

const { runnerImport } = await import('vite');
const load = async (name) =>
  (await runnerImport(`tests/support/outside/${name}.ts`, { configFile: false, logLevel: 'warn' })).module;
const env = await (await load('watch')).prepareOutside();
const older = words.includes('--update') && (await (await load('older-version')).prepareOlderVersion(folder));
console.log(`The profile lies in ${folder}.`);
const [program, ...first] = older ? [older.program] : [process.execPath, 'dist/main/index.js'];
const child = spawn(program, [...first, `--user-data-dir=${folder}`], {
  stdio: 'inherit',
  env: { ...process.env, ...env, ...older.env },
});

/** The application that runs on the folder; after an update it is no longer the one that was started here. */
function runningApplication() {
  try {
    const { pid } = JSON.parse(readFileSync(join(folder, 'backend.json'), 'utf8'));
    // Signal 0 sends nothing but throws when no such process exists, so a missing file and a stale
    // pid both end in the catch.
    return process.kill(pid, 0) && pid;
  } catch {
    return undefined;
  }
}

onEndAsked((signal) => {
  if (child.exitCode === null) child.kill(signal);
  else if (runningApplication()) process.kill(runningApplication(), signal);
  else process.exit();
});
const [code, signal] = await once(child, 'exit');
// The services outside stay for as long as it comes back by itself.
if (older)
  do await sleep(5000);
  while (runningApplication());
// A child ended by a signal has a null code, so 1 takes its place.
process.exit(signal ? 1 : code);
