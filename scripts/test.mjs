/*
 * Runs the type, lint and format checks side by side, then builds the application, runs the tests
 * and exits with the highest exit code among them. Test names as arguments skip the three checks,
 * though not the build. A failed check doesn't stop the build or the tests, so one run can report
 * both.
 */
import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { buildApplication } from './build.mjs';
import { installPackages } from './install.mjs';
import { requirePackages } from './needs.mjs';

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
const names = process.argv.slice(2);

await requirePackages({ tests: true });
installPackages();

/** Says only whether it went well, unless it didn't. */
const check = (name, args) =>
  new Promise((done) => {
    const started = performance.now();
    let output = '';
    const child = spawn(process.execPath, args);
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text));
    child.on('close', (code) => {
      const seconds = ((performance.now() - started) / 1000).toFixed(1);
      console.log(`${code === 0 ? 'ok  ' : 'FAIL'} ${name} ${seconds} s`);
      if (code !== 0) console.log(output);
      // A child that a signal ended closes with the code null, which Math.max would read as 0, a
      // success.
      done(code ?? 1);
    });
  });

const codes =
  names.length > 0
    ? []
    : await Promise.all([
        check('types', ['node_modules/typescript/lib/tsc.js', '-b']),
        check('lint', ['node_modules/oxlint/bin/oxlint', '--type-aware']),
        check('format', ['node_modules/oxfmt/bin/oxfmt', '--check']),
      ]);

buildApplication();
codes.push(
  await new Promise((done) => {
    const tests = spawn(process.execPath, ['node_modules/vitest/vitest.mjs', 'run', ...names], { stdio: 'inherit' });
    tests.on('close', (code) => done(code ?? 1));
  }),
);
process.exit(Math.max(...codes));
