// Runs before anything is installed: only `node:` imports.
import { spawnSync } from 'node:child_process';
import { accessSync, constants, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { createInterface } from 'node:readline/promises';

/** Any of them draws the application's windows. */
const BROWSERS = JSON.parse(readFileSync(new URL('../config/browsers.json', import.meta.url), 'utf8'));

/** What the built-in speech service translates with: English, Spanish, French, Portuguese and Italian. */
const TRANSLATION = ['apertium-eng-spa', 'apertium-fr-es', 'apertium-es-pt', 'apertium-spa-ita'].map((name) => ({
  name,
}));

/** What it writes English down with before any model is downloaded. */
const LISTENING = [{ name: 'libpocketsphinx3' }, { name: 'pocketsphinx-en-us' }];

/** By which it reads Chinese, Japanese and Korean PDF files. */
const LETTERS = { name: 'poppler-data' };

/** Debian's packages, and what else does as well. Ondrelle does without those that are `optional`. */
const FOR_START = [
  { name: 'chromium', programs: BROWSERS },
  { name: 'zenity', programs: ['zenity', 'kdialog'] },
  { name: 'ffmpeg', programs: ['ffmpeg'] },
  ...[...TRANSLATION, ...LISTENING, LETTERS].map((need) => ({ ...need, optional: true })),
  // The way to the desktop's keyring.
  { name: 'libsecret-tools', optional: true },
];
/** Without their letters the first start would be boxes. They are large, so only people who read them are asked. */
const EAST_ASIAN = { name: 'fonts-noto-cjk', optional: true };

function lettersOfSystem() {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env;
  const [language] = /^(?:ja|ko|zh)(?![a-z])/.exec(LANGUAGE || LC_ALL || LC_MESSAGES || LANG || '') ?? [];
  if (!language) return [];
  const { stdout } = spawnSync('fc-list', [`:lang=${language}`], { encoding: 'utf8' });
  return stdout?.trim() ? [] : [EAST_ASIAN];
}

/** In the words of a Debian package that is installed with a browser. */
export const RECOMMENDED = FOR_START.filter(({ name }) => name !== 'chromium')
  .map(({ name, programs = [name] }) => programs.join(' | '))
  .join(', ');
const FOR_TESTS = [
  { name: 'chromium', programs: ['chromium', 'google-chrome'] },
  { name: 'zenity', programs: ['zenity'] },
  { name: 'ffmpeg', programs: ['ffmpeg'] },
  { name: 'curl', programs: ['curl'] },
  { name: 'python3-pip', programs: ['pip3'] },
  { name: 'xvfb', programs: ['Xvfb'] },
  { name: 'xauth', programs: ['xauth'] },
  { name: 'openbox', programs: ['openbox'] },
  { name: 'xdotool', programs: ['xdotool'] },
  { name: 'xclip', programs: ['xclip'] },
  { name: 'dbus', programs: ['dbus-daemon'] },
  { name: 'gnome-keyring', programs: ['gnome-keyring-daemon'] },
  { name: 'libsecret-tools', programs: ['secret-tool'] },
  ...TRANSLATION,
  ...LISTENING,
  LETTERS,
  // Recordings of people.
  { name: 'pocketsphinx-testdata' },
  { name: 'fonts-noto-core' },
  { name: 'fonts-noto-cjk' },
];

/** Ends the process with one sentence for the person at the terminal. */
export function fail(sentence) {
  console.error(sentence);
  process.exit(1);
}

export const onPath = (program) =>
  (process.env.PATH || '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, program), constants.X_OK);
      return true;
    } catch {
      return false;
    }
  });

const packageStatus = (name) =>
  spawnSync('dpkg-query', ['-W', '-f=${Status}', name], { encoding: 'utf8' }).stdout || '';

const installed = ({ name, programs }) =>
  programs ? programs.some(onPath) : packageStatus(name).startsWith('install ok installed');

/** The optional packages that somebody at the terminal didn't want: they are asked once. */
const DECLINED = 'dist/.declined-packages';

function wereDeclined(names) {
  try {
    return readFileSync(DECLINED, 'utf8') === names;
  } catch {
    return false;
  }
}

function noteDeclined(names) {
  mkdirSync(dirname(DECLINED), { recursive: true });
  writeFileSync(DECLINED, names);
}

/** Makes sure of the system's packages: asks at a terminal, installs them unasked on a machine without one. */
export async function requirePackages({ tests = false } = {}) {
  if (process.platform !== 'linux') return;
  const debian = onPath('apt-get');
  const needs = tests ? FOR_TESTS : [...FOR_START, ...lettersOfSystem()];
  const missing = needs.filter((need) => (need.programs || debian) && !installed(need));
  const namesOf = (needs) => needs.map((need) => need.name).join(' ');
  const required = missing.filter((need) => !need.optional);
  const further = namesOf(missing.filter((need) => need.optional));
  const atTerminal = process.stdin.isTTY && process.stdout.isTTY;

  if (required.length > 0) {
    const needed = namesOf(atTerminal ? required : missing);
    if (!debian) fail(`Ondrelle needs these programs; install them with your system's package manager: ${needed}`);
    if (atTerminal && !(await agrees('needs', needed)))
      fail(`Ondrelle cannot go on without them. Install them with: ${byHand(needed)}`);
    if (!atTerminal && !isRoot()) fail(`Ondrelle needs packages of your system. Install them with: ${byHand(needed)}`);
    if (!install(needed)) fail(`The packages could not be installed. Try it by hand: ${byHand(needed)}`);
  }
  // Whoever wants nothing but a start gets it.
  if (!further || !atTerminal || wereDeclined(further)) return;
  if (!(await agrees('does more with', further))) noteDeclined(further);
  else if (!install(further)) console.error(`The packages could not be installed. Try it by hand: ${byHand(further)}`);
}

const isRoot = () => process.getuid() === 0;
const commandFor = (names) => `apt-get update && apt-get install -y ${names}`;
const byHand = (names) => (isRoot() ? commandFor(names) : `sudo sh -c '${commandFor(names)}'`);

async function agrees(reason, names) {
  const terminal = createInterface({ input: process.stdin, output: process.stdout });
  const answer = await terminal.question(
    `Ondrelle ${reason} packages of your system: ${names}. Install them now? [Y/n] `,
  );
  terminal.close();
  return /^\s*(y|yes)?\s*$/i.test(answer);
}

function install(names) {
  console.log(`Installing ${names} …`);
  const [program, ...args] = [...(isRoot() ? [] : ['sudo']), 'sh', '-c', commandFor(names)];
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  return spawnSync(program, args, { stdio: 'inherit', env }).status === 0;
}
