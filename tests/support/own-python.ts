/*
 * Prepares real Python material on disk: a virtual environment, a small source tree of the
 * backend, and a wheel that is offered over HTTP. The environment and the wheel need `python3` on
 * the path. Starting `uvicorn` from such an environment runs the built speech service in Node
 * instead, so `dist` must have been built before.
 */
import { execFile } from 'node:child_process';
import { createReadStream } from 'node:fs';
import { appendFile, mkdir, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { onTestFinished } from 'vitest';

const run = promisify(execFile);
const SPEECH = join(import.meta.dirname, '../../dist/speech/index.js');

async function writeFiles(folder: string, files: Readonly<Record<string, string>>): Promise<void> {
  for (const [name, text] of Object.entries(files)) {
    // Names may contain folders, as in `backend/api/speech/voices.py`, so the parent is made
    // first.
    await mkdir(dirname(join(folder, name)), { recursive: true });
    await writeFile(join(folder, name), text);
  }
}

/** A virtual environment of this machine's Python, in which modules of these names load. */
export async function makeEnvironment(
  folder: string,
  modules: readonly string[],
  { pip = false } = {},
): Promise<string> {
  // The system's pip does; one of its own takes many seconds.
  await run('python3', ['-m', 'venv', '--without-pip', ...(pip ? ['--system-site-packages'] : []), folder]);
  const python = join(folder, 'bin/python');
  // The folder for modules has the Python version in its path, so the new interpreter is asked for
  // it. The printed line ends in a newline, hence the `trim` below.
  const { stdout } = await run(python, ['-c', 'import sysconfig; print(sysconfig.get_path("purelib"))']);
  // `execv` replaces the Python process and keeps its process id, so a signal to what was started
  // reaches Node. Arguments meant for uvicorn are not passed on. The JSON quoting doubles as that
  // of a Python string.
  const start = `import os\nos.execv(${JSON.stringify(process.execPath)}, ["node", ${JSON.stringify(SPEECH)}])\n`;
  await writeFiles(stdout.trim(), {
    ...Object.fromEntries(modules.map((name) => [`${name}/__init__.py`, ''])),
    'uvicorn/__main__.py': start,
  });
  return python;
}

/** The backend's sources as far as an interpreter is tried with them; `packages` are those that it may install. */
export async function writePythonBackend(folder: string, packages: readonly string[] = []): Promise<void> {
  await writeFiles(folder, {
    'backend/main.py': 'async def _phase_a_build_inner():\n    from api.speech import speak, voices\n',
    'backend/api/speech/__init__.py': 'def speak(): pass\n',
    'backend/api/speech/voices.py': '',
    'dedirarur/__init__.py': '',
    'pyproject.toml': '[project]\nname = "speech-backend"\nrequires-python = ">=3.11"\n',
  });
  // The list is appended to the end of the file and so belongs to `[project]`, which must stay the
  // last table there. No packages give an empty list.
  const lines = packages.map((text) => `  "${text}",\n`).join('');
  await appendFile(join(folder, 'pyproject.toml'), `dependencies = [\n${lines}]\n`);
}

/** Serves a package that brings this module; gives its address. */
export async function servePackage(folder: string, module: string): Promise<string> {
  const info = `${module}-1.0.dist-info`;
  await writeFiles(folder, {
    [`${module}/__init__.py`]: '',
    [`${info}/METADATA`]: `Metadata-Version: 2.1\nName: ${module}\nVersion: 1.0\n`,
    [`${info}/WHEEL`]: 'Wheel-Version: 1.0\nRoot-Is-Purelib: true\nTag: py3-none-any\n',
    [`${info}/RECORD`]: '',
  });
  const file = `${module}-1.0-py3-none-any.whl`;
  // Run inside the folder with relative names, so that the module and its info lie at the top of
  // the archive, where an installer looks for them.
  await run('python3', ['-m', 'zipfile', '-c', file, module, info], { cwd: folder });
  const server = createServer((_, response) => void createReadStream(join(folder, file)).pipe(response));
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  // This ties the server to the running test, so the function has to be called from within one.
  onTestFinished(() => void server.close());
  // The address ends in the wheel's name because pip reads the name, version and tags from it. The
  // server itself sends the wheel for any path.
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/${file}`;
}
