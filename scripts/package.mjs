import { readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { installPackages } from './install.mjs';
import { makePackage } from './package/make-package.mjs';

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
installPackages();
const { version } = JSON.parse(readFileSync('package.json', 'utf8'));
const { ONDRELLE_RELEASES: addresses } = process.env;
const news = readFileSync('CHANGELOG.md', 'utf8').split(/^## /m);
const { file, manifest } = makePackage('dist/package', {
  version,
  testable: false,
  notes: news
    .find((part) => part.startsWith(`${version}\n`))
    ?.slice(version.length)
    .trim(),
  ...(addresses && { releases: JSON.parse(readFileSync(addresses, 'utf8')) }),
});
console.log(`${file}\n${manifest}`);
