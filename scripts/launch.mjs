import { spawn, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { fileURLToPath } from 'node:url';
import { followChild } from './child.mjs';
import { installPackages } from './install.mjs';
import { fail, requirePackages } from './needs.mjs';

/** Builds the application into the folder and runs it there with this script's arguments. */
export async function launch(folder, build) {
  process.chdir(fileURLToPath(new URL('../', import.meta.url)));
  const args = process.argv.slice(2);

  // Asked first: nothing is installed or built under a running application.
  const ask = `${folder}/main/ask-running.js`;
  if (existsSync(ask) && spawnSync(process.execPath, [ask, ...args], { stdio: 'inherit' }).status === 0) return;
  const { DISPLAY, WAYLAND_DISPLAY, ONDRELLE_HEADLESS } = process.env;
  if (process.platform === 'linux' && !DISPLAY && !WAYLAND_DISPLAY && !ONDRELLE_HEADLESS) {
    fail('Ondrelle opens a window and there is no display here: start it from a desktop session.');
  }
  await requirePackages();
  installPackages();
  build();
  // What the application prints as it goes on is for developers: only what went wrong is for the person here.
  const stdio = ['inherit', 'ignore', 'inherit'];
  followChild(spawn(process.execPath, [`${folder}/main/index.js`, ...args], { stdio }));
}
