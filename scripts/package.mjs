/*
 * Makes the release files from the project's top folder and prints their paths, the manifest last.
 * The version in package.json names them and selects their notes.
 */
import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { installPackages } from './install.mjs';
import { onPath } from './needs.mjs';
import { makePackage } from './package/make-package.mjs';

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
installPackages();
const { version } = JSON.parse(readFileSync('package.json', 'utf8'));
/**
 * The path of a JSON file; when unset or empty, makePackage gets no releases.
 */
const { ONDRELLE_RELEASES: addresses } = process.env;
const { runnerImport } = await import('vite');
const { newsOf } = (await runnerImport('speech-service/changelog.ts', { configFile: false, logLevel: 'warn' })).module;
const { files, manifest } = makePackage('dist/package', {
  version,
  testable: false,
  notes: newsOf(version),
  debian: onPath('dpkg-deb'),
  ...(addresses && { releases: JSON.parse(readFileSync(addresses, 'utf8')) }),
});
console.log([...files, manifest].join('\n'));
