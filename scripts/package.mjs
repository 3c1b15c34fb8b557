import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { installPackages } from './install.mjs';
import { makePackage } from './package/make-package.mjs';

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
installPackages();
const { ONDRELLE_RELEASES: addresses, ONDRELLE_RELEASE_NOTES: notes } = process.env;
const { file, manifest } = makePackage('dist/package', {
  version: JSON.parse(readFileSync('package.json', 'utf8')).version,
  testable: false,
  ...(addresses && { releases: JSON.parse(readFileSync(addresses, 'utf8')) }),
  ...(notes && { notes: readFileSync(notes, 'utf8') }),
});
console.log(`${file}\n${manifest}`);
