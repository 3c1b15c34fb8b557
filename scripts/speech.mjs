/*
 * Installs the packages, builds only the speech part and runs it as a child that shares this
 * terminal and gets the command line's arguments.
 */
import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';
import { followChild } from './child.mjs';
import { buildApplication } from './build.mjs';
import { installPackages } from './install.mjs';

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
installPackages();
buildApplication({ only: ['speech'] });

const service = spawn(process.execPath, ['dist/speech/index.js', ...process.argv.slice(2)], { stdio: 'inherit' });
followChild(service);
