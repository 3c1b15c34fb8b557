/**
 * Stands in for the interpreter of a runtime: finds packages where the stand-in for uv has put them, answers the host's
 * questions about them, and runs the built-in speech service for the backend.
 */
import { existsSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';

const OWN_MODULES = ['_ctypes', 'importlib', 'json', 'os', 'platform', 'sys', 'sysconfig'];
const SPEECH = fileURLToPath(new URL('../../../dist/speech/index.js', import.meta.url));

/**
 * The launcher that `uv.mjs` writes puts its own path before the arguments. Started as
 * `/env/bin/python` it gives `/env`, even though that is a link to the interpreter elsewhere.
 */
const [self, flag, code] = process.argv.slice(2);
const environment = dirname(dirname(self));
const sitePackages = join(environment, 'lib/python3.11/site-packages');

function load(module) {
  if (OWN_MODULES.includes(module) || existsSync(join(process.cwd(), module))) return;
  const file = join(sitePackages, module, '__init__.py');
  if (!existsSync(file)) fail(`ModuleNotFoundError: No module named '${module}'`);
  if (!readFileSync(file, 'utf8').endsWith('whole\n')) fail(`SyntaxError: unexpected end of ${module}`);
}

function fail(lastWords) {
  console.error(`Traceback (most recent call last):\n${lastWords}`);
  process.exit(1);
}

const modulesIn = (text) => text.split(',').map((name) => name.trim());

if (flag === '-m') {
  for (const module of ['uvicorn', 'fastapi', 'torch']) load(module);
  await import(pathToFileURL(SPEECH));
} else if (code.includes('print("ONDRELLE_IMPORT=')) {
  // Each name is printed before it is loaded, so the last one printed is the one that failed.
  for (const module of JSON.parse(/for name in (\[.*?\])/.exec(code)[1])) {
    console.log(`ONDRELLE_IMPORT=${module}`);
    load(module);
  }
} else if (code.includes('ONDRELLE_NATIVE_DIAGNOSTIC=')) {
  console.log('ONDRELLE_NATIVE_DIAGNOSTIC={"missing_system_libraries": [], "msvcp140": null}');
} else if (code.includes('ONDRELLE_CUDNN8_PROBE=')) {
  console.log(`ONDRELLE_CUDNN8_PROBE=${JSON.stringify({ device: 'none', sitePackages })}`);
} else {
  // `import os, torch` gives `os`, which is built in, and `torch`, which is looked up.
  for (const [, names] of code.matchAll(/import ([\w, ]+)/g)) modulesIn(names).forEach(load);
}
