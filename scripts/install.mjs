// Runs before anything is installed: only `node:` imports.
import { spawnSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { inTurn } from './in-turn.mjs';
import { fail } from './needs.mjs';

const packagesOf = (file) => {
  try {
    return JSON.parse(readFileSync(file, 'utf8')).packages;
  } catch {
    return {};
  }
};

/** Whether node_modules holds what the lock file names. npm writes its own list at the end of an installation. */
function upToDate() {
  const wanted = Object.entries(packagesOf('package-lock.json')).filter(([path]) => path !== '');
  const present = packagesOf('node_modules/.package-lock.json');
  return (
    wanted.every(([path, { version, optional }]) => (present[path] ? present[path].version === version : optional)) &&
    Object.keys(present).every((path) => wanted.some(([other]) => other === path))
  );
}

/** Installs the project's packages when the lock file has changed. */
export function installPackages() {
  if (!upToDate()) inTurn(install);
}

function install() {
  if (upToDate()) return;
  console.log('Installing packages …');
  const args = ['ci', '--no-audit', '--no-fund'];
  const npm = process.env.npm_execpath;
  const { status } = npm
    ? spawnSync(process.execPath, [npm, ...args], { stdio: 'inherit' })
    : spawnSync('npm', args, { stdio: 'inherit', shell: process.platform === 'win32' });
  if (status !== 0) fail('The packages could not be installed. Is there a connection to the package registry?');
}
