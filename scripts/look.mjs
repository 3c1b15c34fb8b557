import { spawn, spawnSync } from 'node:child_process';
import { cpSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { buildApplication } from './build.mjs';
import { onEndAsked } from './child.mjs';
import { installPackages } from './install.mjs';
import { fail, requirePackages } from './needs.mjs';

const USAGE = `Looks at every page in another language, for English texts, cut ones and such as run the wrong way.

  npm run look -- LANGUAGE [PAGE…]

LANGUAGE    long        English with accents, half again as long
            mirrored    the same in Arabic letters, from right to left
            de          a language of the interface; also the path of its JSON file
PAGE        looks only at addresses that begin so, such as /settings`;

const [wish, ...pages] = process.argv.slice(2);
if (!wish || wish === '--help') {
  console.log(USAGE);
  process.exit();
}
const language = wish.endsWith('.json') ? resolve(wish) : wish;
process.chdir(fileURLToPath(new URL('../', import.meta.url)));
await requirePackages({ tests: true });
installPackages();
buildApplication();
buildApplication({ only: ['listener'] });

const name = basename(language, '.json');
const application = `dist/look/${name}`;
rmSync(application, { recursive: true, force: true });
for (const part of ['main', 'bridge', 'shell', 'speech', 'build.json'])
  cpSync(`dist/${part}`, `${application}/${part}`, { recursive: true });
const pictures = mkdtempSync(join(tmpdir(), `ondrelle-look-${name}-`));
const env = {
  ...process.env,
  ONDRELLE_LOOK_LANGUAGE: language,
  ONDRELLE_LOOK_FOLDER: resolve(application),
  ONDRELLE_LOOK_PAGES: pages.join(' '),
  ONDRELLE_LOOK_PICTURES: pictures,
};
const built = spawnSync(process.execPath, ['scripts/run-builds.mjs', 'tests/look/page.config.ts'], {
  stdio: 'inherit',
  env: { ...env, NODE_ENV: 'production' },
});
if (built.status !== 0) fail('The page could not be built in that language.');

const look = spawn(
  process.execPath,
  ['node_modules/vitest/vitest.mjs', 'run', '--config', 'tests/look/look.config.ts'],
  {
    stdio: 'inherit',
    env,
  },
);
onEndAsked((signal) => look.kill(signal));
look.on('exit', (code) => {
  if (code !== 0) process.exit(code ?? 1);
  const report = readFileSync(join(pictures, 'report.txt'), 'utf8');
  console.log(`${report}\nThe pictures and this report lie in ${pictures}.`);
  process.exit(report.startsWith('Nothing') ? 0 : 1);
});
