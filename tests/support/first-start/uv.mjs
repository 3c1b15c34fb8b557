/**
 * Stands in for the package manager: the commands that an installation uses, with their output, their cache and their
 * habits. It fetches over the network, never goes on with half a download, and takes a package whose installation was
 * cut off for a whole one.
 */
import { createHash, randomUUID } from 'node:crypto';
import { createReadStream, createWriteStream, existsSync, mkdirSync, readdirSync, readFileSync } from 'node:fs';
import { chmodSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { get } from 'node:https';
import { basename, dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { fileURLToPath, pathToFileURL } from 'node:url';

const VERSION = '3.11.14';
const PYTHON = fileURLToPath(new URL('python.mjs', import.meta.url));
const {
  UV_CACHE_DIR: cache,
  UV_PYTHON_INSTALL_DIR: interpreters,
  UV_PROJECT_ENVIRONMENT: environment,
  SSL_CERT_FILE: certificate,
} = process.env;
const ca = certificate && readFileSync(certificate);
const { HTTPS_PROXY } = process.env;
const proxy = HTTPS_PROXY && new (await import('https-proxy-agent')).HttpsProxyAgent(HTTPS_PROXY);
/**
 * Hosts are compared with `NO_PROXY` as whole names, so a suffix such as `.test` exempts nothing.
 */
const agentFor = ({ hostname }) => (process.env.NO_PROXY?.split(',').includes(hostname) ? undefined : proxy);
const args = process.argv.slice(2);

/**
 * Messages go to stderr; stdout is kept for answers, such as the path that `python find` prints.
 */
const say = (line) => console.error(line);
function fail(text) {
  say(`error: ${text}`);
  process.exit(2);
}
const has = (flag) => args.includes(flag);
/**
 * The word after each occurrence of a flag: `--find-links a --find-links b` gives `a` and `b`.
 */
const all = (flag) => args.flatMap((word, at) => (word === flag ? [args[at + 1]] : []));
const one = (flag) => all(flag)[0];

const managed = () => join(interpreters, `cpython-${VERSION}`, 'bin/python3.11');

/**
 * The interpreter is built under a temporary name and then renamed, so `managed()` exists only
 * once it is complete. After a kill the next run starts afresh under another name.
 */
async function installPython() {
  if (existsSync(managed())) return;
  const incoming = join(interpreters, `.temp-${randomUUID()}`);
  mkdirSync(join(incoming, 'bin'), { recursive: true });
  const program = join(incoming, 'bin/python3.11');
  // `$0` hands `python.mjs` the path that it was called by, from which it finds its environment.
  writeFileSync(program, `#!/bin/sh\nexec '${process.execPath}' '${PYTHON}' "$0" "$@"\n`);
  chmodSync(program, 0o755);
  renameSync(incoming, dirname(dirname(managed())));
  say(`Installed Python ${VERSION}`);
}

/** An environment that holds something else than an environment is never touched. */
async function makeEnvironment() {
  if (existsSync(join(environment, 'pyvenv.cfg')) && existsSync(join(environment, 'bin/python'))) return;
  // An empty folder may still be turned into an environment.
  if (existsSync(environment) && readdirSync(environment).length > 0) {
    fail(`Project virtual environment directory \`${environment}\` cannot be used because it is not valid`);
  }
  await installPython();
  mkdirSync(join(environment, 'lib/python3.11/site-packages'), { recursive: true });
  mkdirSync(join(environment, 'bin'));
  symlinkSync(managed(), join(environment, 'bin/python'));
  await sleep(10);
  // This file comes last, and its presence is part of what makes a valid environment. A kill
  // during the pause leaves a folder that is neither valid nor empty, which the next run refuses.
  writeFileSync(join(environment, 'pyvenv.cfg'), `version_info = ${VERSION}\n`);
}

/**
 * Reads the lock in the working folder; the text before the first package is dropped, and so are
 * packages without a wheel. The sizes stay strings, which the later comparisons turn into numbers.
 */
const lockedPackages = () =>
  readFileSync('uv.lock', 'utf8')
    .split('[[package]]')
    .slice(1)
    .map((block) => ({
      name: /^name = "(.*)"$/m.exec(block)[1],
      version: /^version = "(.*)"$/m.exec(block)[1],
      ...wheelOf(block),
    }))
    .filter(({ url }) => url);
const wheelOf = (block) =>
  /url = "(?<url>[^"]+)", hash = "sha256:(?<sha256>\w+)", size = (?<size>\d+)/.exec(block)?.groups;

/** What came from a folder of files isn't found again for an index, nor the other way round. */
const cachedAt = ({ sha256, folder }) =>
  join(
    cache,
    'archive-v0',
    (folder
      ? createHash('sha256')
          .update(folder + sha256)
          .digest('hex')
      : sha256
    ).slice(0, 16),
  );
/**
 * 3145728 bytes read as `3.0MiB`; from 2 ** 30 on it counts in GiB.
 */
const unit = (bytes) =>
  bytes >= 2 ** 30 ? `${(bytes / 2 ** 30).toFixed(1)}GiB` : `${(bytes / 2 ** 20).toFixed(1)}MiB`;

const request = (url) =>
  url.startsWith('file:')
    ? Promise.resolve(createReadStream(fileURLToPath(url)))
    : new Promise((done, failed) => {
        // `get` doesn't follow redirects, so a 302 fails like any other status but 200. The
        // original message stays at the end of the new one, where `open` looks for `socket hang
        // up`.
        get(url, { ca, agent: agentFor(new URL(url)) }, (answer) => {
          const { statusCode: status } = answer;
          if (status === 200) done(answer);
          else failed(new Error(`HTTP status server error (${status}) for url (${url})`));
        }).on('error', (error) => failed(new Error(`error sending request for url (${url}): ${error.message}`)));
      });

/**
 * Through a proxy it tries again: newer versions of Node.js take a connection for broken when the far end has greeted sooner
 * than they looked.
 */
async function open(url) {
  // Through a proxy there are up to eleven attempts, without one a single attempt. Any error but a
  // hang-up is thrown at once.
  for (let left = proxy ? 10 : 0; ; left--)
    try {
      return await request(url);
    } catch (error) {
      if (left === 0 || !error.message.endsWith('socket hang up')) throw error;
    }
}

/**
 * Downloads into a temporary folder of its own and moves that into the cache only after the hash
 * has matched. What a kill or an error leaves behind is never taken up again: the next run begins
 * at the first byte.
 */
async function fetchPackage(wanted) {
  const { name, version, url, sha256, size } = wanted;
  const incoming = join(cache, `.tmp${randomUUID().slice(0, 6)}`);
  mkdirSync(incoming, { recursive: true });
  const file = join(incoming, basename(new URL(url).pathname));
  // Only large ones are announced.
  const announced = size > 2 ** 20 && !wanted.folder;
  if (announced) say(`Downloading ${name} (${unit(size)})`);
  try {
    await pipeline(await open(url), createWriteStream(file));
    const hash = createHash('sha256');
    await pipeline(createReadStream(file), hash);
    if (hash.digest('hex') !== sha256) throw new Error(`Hash mismatch for \`${name}==${version}\``);
  } catch (error) {
    say(`  × Failed to download \`${name}==${version}\`\n  ├─▶ Request failed after 3 retries\n  ╰─▶ ${error.message}`);
    // This ends the whole process, and with it the other downloads that run at the same time.
    process.exit(1);
  }
  if (announced) say(` Downloaded ${name}`);
  // Only the parent is made, since the rename itself brings the folder.
  mkdirSync(dirname(cachedAt(wanted)), { recursive: true });
  renameSync(incoming, cachedAt(wanted));
}

/**
 * Accepts a name in either spelling, so `some_package` clears `some-package`. Only packages in the
 * lock of the working folder are found.
 */
function cleanCache() {
  const named = lockedPackages().filter(({ name }) => has(name) || has(name.replaceAll('-', '_')));
  for (const known of named) rmSync(cachedAt(known), { recursive: true, force: true });
}

const sitePackages = () => join(environment, 'lib/python3.11/site-packages');
/**
 * `some-package` at 1.0 gives `some_package-1.0.dist-info`. This folder alone decides whether a
 * package counts as installed.
 */
const infoOf = ({ name, version }) => join(sitePackages(), `${name.replaceAll('-', '_')}-${version}.dist-info`);
const moduleOf = ({ name }) => join(sitePackages(), name.replaceAll('-', '_'));

/**
 * Packages are due if their info folder is missing or they are to be reinstalled. Those of them
 * that the cache lacks are fetched together; then all that are due are installed one after
 * another. The environment must exist already.
 */
async function installPackages(packages, reinstall) {
  const started = Date.now();
  const due = packages.filter((wanted) => reinstall.includes(wanted.name) || !existsSync(infoOf(wanted)));
  const missing = due.filter((wanted) => !existsSync(cachedAt(wanted)));
  await Promise.all(missing.map(fetchPackage));
  if (missing.length > 0) say(`Prepared ${missing.length} packages in ${Date.now() - started}ms`);
  for (const wanted of due) {
    for (const name of readdirSync(sitePackages())) {
      // Removes the info of other versions too. The hyphen ends the name, so `torch-` doesn't
      // match `torchaudio-2.10.0.dist-info`.
      if (name.startsWith(`${basename(moduleOf(wanted))}-`)) rmSync(join(sitePackages(), name), { recursive: true });
    }
    // The info folder is made before the module has its content. A kill from here on leaves a
    // package that later runs take for installed, until they are told to reinstall it.
    mkdirSync(infoOf(wanted), { recursive: true });
    mkdirSync(moduleOf(wanted), { recursive: true });
    writeFileSync(join(infoOf(wanted), 'RECORD'), `${basename(moduleOf(wanted))}/__init__.py,,6\n`);
    // It hands out what its cache holds, be that the whole package or not.
    if (readdirSync(cachedAt(wanted)).length === 0) continue;
    // Empty at first and `whole` only after the pause; `python.mjs` refuses the module in between.
    writeFileSync(join(moduleOf(wanted), '__init__.py'), '');
    await sleep(10);
    writeFileSync(join(moduleOf(wanted), '__init__.py'), 'whole\n');
  }
  if (due.length > 0) say(`Installed ${due.length} packages in 12ms`);
  for (const { name, version } of due) say(` + ${name}==${version}`);
}

function sayUncached(packages) {
  const due = packages.filter((wanted) => !existsSync(infoOf(wanted)) && !existsSync(cachedAt(wanted)));
  for (const { name, version } of due) say(`DEBUG Identified uncached distribution: ${name}==${version}`);
}

async function sync() {
  const leftOut = all('--no-install-package');
  const packages = lockedPackages().filter(({ name }) => !leftOut.includes(name));
  const reinstall = all('--reinstall-package');
  say(`Resolved ${packages.length} packages in 1ms`);
  // A dry run returns before the environment is made, so it changes nothing on disk.
  if (has('--dry-run')) {
    if (has('-v')) say(`DEBUG Using CPython ${VERSION}`);
    sayUncached(packages);
    return;
  }
  await makeEnvironment();
  // Without `--inexact`, whatever isn't wanted is removed. That includes packages named by
  // `--no-install-package`, since they were filtered out above.
  if (!has('--inexact')) {
    const wanted = packages.flatMap((known) => [infoOf(known), moduleOf(known)]);
    for (const name of readdirSync(sitePackages())) {
      const path = join(sitePackages(), name);
      if (!wanted.includes(path)) rmSync(path, { recursive: true });
    }
  }
  await installPackages(packages, reinstall);
}

/** From the pages of an index, each of which lists the files of one package, or from folders that hold such files. */
async function pipInstall() {
  // `torch==2.10.0+cpu` becomes the name `torch` and the version `2.10.0+cpu`.
  const pins = args.filter((word) => /^[\w-]+==/.test(word)).map((word) => word.split('=='));
  const reinstall = all('--reinstall-package');
  // A single pin that is missing has all of them resolved again, but `installPackages` then passes
  // over those already there.
  const satisfied = pins.every(([name, version]) => existsSync(infoOf({ name, version })) && !reinstall.includes(name));
  if (satisfied) return say(`Audited ${pins.length} packages in 1ms`);
  const packages = await Promise.all(pins.map(has('--no-index') ? inFolders : onIndex));
  say(`Resolved ${packages.length} packages in 1ms`);
  if (has('--dry-run')) sayUncached(packages);
  else await installPackages(packages, reinstall);
}

async function onIndex([name, version]) {
  const index = one('--extra-index-url');
  const page = await (await open(`${index}/${name}/`)).setEncoding('utf8').toArray();
  const link = /href="(?<url>[^"#]+)#sha256=(?<sha256>\w+)" data-size="(?<size>\d+)"/.exec(page.join(''));
  // The address comes after the groups in order to replace theirs. A link such as `/whl/cpu/a.whl`
  // keeps the index's host and port but not its path.
  return { name, version, ...link.groups, url: new URL(link.groups.url, index).href };
}

async function inFolders([name, version]) {
  const files = all('--find-links').flatMap((folder) => readdirSync(folder).map((file) => join(folder, file)));
  const file = files.find((path) => basename(path).startsWith(`${name}-${version}-`) && path.endsWith('.whl'));
  if (!file)
    fail(`No solution found when resolving dependencies: ${name} was not found in the provided package locations`);
  const hash = createHash('sha256');
  await pipeline(createReadStream(file), hash);
  // No page lists a hash here, so it is taken from the file itself. `folder` gives the package a
  // cache entry apart from the index's and keeps its download unannounced.
  return { name, version, url: pathToFileURL(file).href, sha256: hash.digest('hex'), folder: dirname(file) };
}

const commands = {
  '--version': () => console.log('uv 0.12.13'),
  'python install': () => (has('--help') ? console.log('Usage: uv python install') : installPython()),
  'python find': () => (existsSync(managed()) ? console.log(managed()) : fail('No interpreter found')),
  'cache clean': cleanCache,
  'pip install': pipInstall,
  sync,
};
/**
 * A leading `-v` is ignored, and the first command that the arguments begin with is taken, so `-v
 * sync --dry-run` runs `sync`.
 */
const command = Object.keys(commands).find((name) => args.join(' ').replace(/^-v /, '').startsWith(name));
if (command) await commands[command]();
else fail(`unrecognized subcommand '${args.join(' ')}'`);
