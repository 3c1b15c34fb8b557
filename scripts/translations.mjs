/*
 * Runs one translation command: the first word names it, and the others are its arguments. Vite is
 * imported only after installPackages, since a static import would be resolved before that call.
 * It then loads the commands, which are TypeScript, without the project's configuration. An error
 * from a command is shown by its message alone.
 */
import { fileURLToPath } from 'node:url';
import { installPackages } from './install.mjs';
import { fail } from './needs.mjs';

const USAGE = `The translations of every text; docs/translating.md says how one is made.

  npm run translations -- todo CODE [BATCH]    writes the next texts to translate into a file, with their English
  npm run translations -- merge CODE FILE…     takes translations in, and says what the check finds
  npm run translations -- merge FILE…          the same for several languages: the texts of each stand under its code
  npm run translations -- doubts CODE          what may be wrong, and only a reader can tell
  npm run translations -- changed              English texts that have changed since they were translated
  npm run translations -- followed             records that every translation follows them`;

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
installPackages();
const { runnerImport } = await import('vite');
const { module } = await runnerImport('scripts/translations/commands.ts', { configFile: false, logLevel: 'warn' });
const [name, ...words] = process.argv.slice(2);
/**
 * hasOwn keeps inherited names such as toString from counting as commands.
 */
const command = Object.hasOwn(module.COMMANDS, name ?? '') && module.COMMANDS[name];
if (!command) fail(USAGE);
try {
  command(...words);
} catch (error) {
  fail(error.message);
}
