import { spawn, spawnSync } from 'node:child_process';
import { cpSync, existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { buildApplication } from './build.mjs';
import { onEndAsked } from './child.mjs';
import { installPackages } from './install.mjs';
import { fail, requirePackages } from './needs.mjs';
import { speechTexts } from './speech-texts.mjs';

const USAGE = `Looks at every page in another language, for texts that are English, cut, or run the wrong way; or presses every
button of every page with the keyboard, and tells where the focus is lost.

  npm run look -- LANGUAGE [PAGE…]
  npm run look -- keyboard [PAGE…]

LANGUAGE    long        English with accents, half again as long
            mirrored    the same in Arabic letters, from right to left
            de,fr       real ones, by their codes, as far as they are translated
            all         every one that people can choose
PAGE        only the addresses that begin so, such as /settings; everything takes 7 minutes in one language`;

const [languages, ...pages] = process.argv.slice(2);
if (!languages || languages === '--help') {
  console.log(USAGE);
  process.exit();
}
process.chdir(fileURLToPath(new URL('../', import.meta.url)));
await requirePackages({ tests: true });
installPackages();
buildApplication();
buildApplication({ only: ['listener'] });

const byKeyboard = languages === 'keyboard';
const application = `dist/look/${languages}`;
rmSync(application, { recursive: true, force: true });
for (const part of ['main', 'bridge', 'shell', 'speech', 'build.json', ...(byKeyboard ? ['page'] : [])])
  cpSync(`dist/${part}`, `${application}/${part}`, { recursive: true });
const { runnerImport } = await import('vite');
const { module } = await runnerImport('tests/look/languages.ts', { configFile: false, logLevel: 'warn' });
if (!byKeyboard)
  try {
    module.layOutTexts(application, languages.split(','), speechTexts());
  } catch (error) {
    fail(error.message);
  }
const pictures = mkdtempSync(join(tmpdir(), `ondrelle-look-${languages}-`));
const env = {
  ...process.env,
  ONDRELLE_LOOK_FOLDER: resolve(application),
  ONDRELLE_LOOK_PAGES: pages.join(' '),
  ONDRELLE_LOOK_PICTURES: pictures,
  // Between two languages a page mostly waits.
  ONDRELLE_LOOK_STUDIOS: String(Math.max(1, Math.floor(availableParallelism() / (/all|,/.test(languages) ? 1 : 2)))),
};
if (!byKeyboard) {
  const configs = ['page', 'speech'].map((part) => `tests/look/${part}.config.ts`);
  const built = spawnSync(process.execPath, ['scripts/run-builds.mjs', ...configs], {
    stdio: 'inherit',
    env: { ...env, NODE_ENV: 'production' },
  });
  if (built.status !== 0) fail('The application could not be built in other languages.');
}

const looks = byKeyboard ? ['keyboard'] : ['pages', 'first-day'];
const args = ['node_modules/vitest/vitest.mjs', 'run', '--config', 'tests/look/look.config.ts', ...looks];
const look = spawn(process.execPath, args, { stdio: 'inherit', env });
onEndAsked((signal) => look.kill(signal));
async function end(code) {
  // Whoever interrupts the look doesn't want its applications to go on.
  const { module: processes } = await runnerImport('tests/support/processes.ts', {
    configFile: false,
    logLevel: 'warn',
  });
  for (const { pid } of processes.processesWith(env.ONDRELLE_LOOK_FOLDER)) {
    try {
      process.kill(pid);
    } catch {
      // It has ended with another one.
    }
  }
  const file = join(pictures, 'report.txt');
  const found = existsSync(file) ? readFileSync(file, 'utf8') : '';
  const isWhole = code === 0;
  console.log(isWhole ? found : `${found}\nThe look did not come to its end.\n`);
  console.log(`The pictures, what each shows, and this report lie in ${pictures}.`);
  process.exit(isWhole && found.startsWith('Nothing') ? 0 : 1);
}
look.on('exit', (code) => void end(code));
