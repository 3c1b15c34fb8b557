import { spawn, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { followChild } from './child.mjs';
import { buildApplication } from './build.mjs';
import { installPackages } from './install.mjs';
import { fail, requirePackages } from './needs.mjs';

process.chdir(fileURLToPath(new URL('../', import.meta.url)));
const args = process.argv.slice(2);

if (runningInstanceTakes(args)) process.exit(0);
const { DISPLAY, WAYLAND_DISPLAY, ONDRELLE_HEADLESS } = process.env;
if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY && !ONDRELLE_HEADLESS) {
  fail('Ondrelle opens a window and there is no display here: start it from a desktop session.');
}
await requirePackages();
installPackages();
buildApplication({ tidy: true });

const host = spawn(process.execPath, ['dist/main/index.js', ...args], { stdio: 'inherit' });
followChild(host);

/** Asked first: nothing is installed or built under a running application. */
function runningInstanceTakes(launch) {
  const ask = 'dist/main/ask-running.js';
  return existsSync(ask) && spawnSync(process.execPath, [ask, ...launch], { stdio: 'inherit' }).status === 0;
}
