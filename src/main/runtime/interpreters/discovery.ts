/*
 * Searches PATH, then the system folders, then a set of root folders for Python interpreters, and
 * returns what it found with its warnings. Disk access goes through one `GuardedReads`, whose
 * deadline or `stop` ends the search by throwing `ScanStopped`; that is caught, so the candidates
 * gathered so far are still returned. Two shared sets keep the work finite: one holds the
 * interpreters and environments already judged, the other the folders already walked. The order of
 * the places matters, because the first one to reach an interpreter decides its source.
 */
import * as files from 'node:fs/promises';
import { homedir } from 'node:os';
import { posix, win32 } from 'node:path';
import type { PythonDiscovery } from '#shared/wire/python-runtime.ts';
import { GuardedReads, ScanStopped } from './guarded-reads.ts';
import { pythonTooOld } from './python-version.ts';

type Source = PythonDiscovery['candidates'][number]['source'];

/** What the search looks at; each option replaces one thing of this machine. */
export interface DiscoveryOptions {
  files?: Pick<typeof files, 'lstat' | 'readdir' | 'readFile' | 'realpath' | 'stat'>;
  platform?: NodeJS.Platform;
  env?: NodeJS.ProcessEnv;
  home?: string;
  cwd?: string;
  /**
   * Given roots replace the system folders too, but PATH is still searched.
   */
  roots?: readonly string[];
  delimiter?: string;
  limits?: Partial<typeof LIMITS>;
}

/**
 * The counts hold for the whole search, not for each root.
 */
const LIMITS = { milliseconds: 4000, folders: 4000, depth: 4, candidates: 256 };

/**
 * Captures the version in a name: `python3.12.exe` gives 3.12, `python3.13t` gives 3.13, and plain
 * `python` gives nothing.
 */
const PYTHON_NAME = /^python(\d+(?:\.\d+)*)?t?(?:\.exe)?$/i;
/** Scripts of version managers, which lead to an interpreter that may be another one tomorrow. */
const SHIM = /[\\/]shims[\\/][^\\/]+$/i;
const SKIP = new Set([
  'node_modules',
  '.git',
  'site-packages',
  '__pycache__',
  '.cache',
  '.cargo',
  '.rustup',
  'target',
  'dist',
  'release',
  '.next',
  'build',
  // Parts of an environment, which is looked at as a whole.
  'bin',
  'scripts',
  'lib',
  'lib64',
  'include',
  'conda-meta',
]);
const SYSTEM_FOLDERS = ['/opt/homebrew/bin', '/usr/local/bin', '/usr/bin', '/opt/local/bin'];

/**
 * Looks for interpreters in the places where people have them. It only reads, for a few seconds at most, and says what
 * it had to leave out.
 */
export async function discoverPythonRuntimes(options: DiscoveryOptions = {}): Promise<PythonDiscovery> {
  const { platform = process.platform, env = process.env, cwd = process.cwd(), files: disk = files } = options;
  const limits = { ...LIMITS, ...options.limits };
  const windows = platform === 'win32';
  const path = windows ? win32 : posix;
  const home = options.home ?? (env['HOME'] || env['USERPROFILE'] || homedir());
  const reads = new GuardedReads(limits.milliseconds);
  const found: PythonDiscovery['candidates'] = [];
  const scannedRoots: string[] = [];
  const known = new Set<string>();
  const visited = new Set<string>();
  const commonNames = windows ? ['python.exe', 'python3.exe'] : ['python', 'python3'];

  // Resolves links, so that two paths to one place compare equal. Windows paths are lowered
  // because case doesn't distinguish them there; a place that can't be resolved stands for itself.
  async function identity(place: string): Promise<string> {
    const real = path.normalize((await reads.read(place, () => disk.realpath(place))) ?? place);
    return windows ? real.toLowerCase() : real;
  }

  async function examine(file: string, source: Source): Promise<void> {
    if (!(await reads.read(file, () => disk.stat(file)))?.isFile()) return;
    const folder = path.dirname(file);
    // For `/x/.venv/bin/python` the root is `/x/.venv`; an interpreter outside such a folder has
    // its own folder as root.
    const root = /^(?:bin|scripts)$/i.test(path.basename(folder)) ? path.dirname(folder) : folder;
    const settings = path.join(root, 'pyvenv.cfg');
    const packages = path.join(root, 'conda-meta');
    const venv = await reads.read(settings, () => disk.readFile(settings, 'utf8'));
    const environment =
      venv !== undefined ||
      ['venv', 'pyenv', 'conda', 'uv'].includes(source) ||
      (await reads.read(packages, () => disk.stat(packages)))?.isDirectory();
    // An environment is known by its root, so its `python` and `python3` count once. By file, a
    // linked interpreter would be taken for the base installation it points to.
    const id = await identity(environment ? root : file);
    if (known.has(id)) return;
    // Noted before the version is judged, so one that is too old isn't judged again under another
    // name.
    known.add(id);
    const version = /^\s*version\s*=(.*)$/im.exec(venv ?? '')?.[1]?.trim();
    const program = environment ? await identity(file) : id;
    // A link can say less than its target: `python3` that leads to `python3.9` tells both 3 and
    // 3.9, and one version that is too old is enough to drop it.
    const named = [file, program].map((place) => PYTHON_NAME.exec(path.basename(place))?.[1]);
    if ([version, ...named].some((told) => told && pythonTooOld(told))) return;
    found.push({ pythonPath: path.normalize(file), source, ...(version && { version }) });
    if (found.length >= limits.candidates) reads.stop(file);
  }

  async function examineFolder(folder: string, source: Source): Promise<void> {
    // The plain names go first, so an environment is listed under `python` rather than
    // `python3.12`. The rest are sorted to make the result independent of the disk's order.
    for (const name of commonNames) await examine(path.join(folder, name), source);
    const names = (await reads.read(folder, () => disk.readdir(folder))) ?? [];
    const others = names.filter((name) => PYTHON_NAME.test(name) && !commonNames.includes(name));
    for (const name of others.toSorted()) await examine(path.join(folder, name), source);
  }

  async function examineEnvironment(folder: string, source: Source): Promise<void> {
    await examineFolder(path.join(folder, windows ? 'Scripts' : 'bin'), source);
    // Some Windows installations keep the interpreter in their root instead of in `Scripts`.
    if (windows) await examine(path.join(folder, 'python.exe'), source);
  }

  async function walk(root: string): Promise<void> {
    const queue = [{ folder: root, depth: 0 }];
    // The queue grows while it is being read, which makes the walk breadth-first: near folders are
    // seen before a limit ends the search.
    for (const { folder, depth } of queue) {
      if (visited.size >= limits.folders) reads.stop(folder);
      // `lstat` doesn't follow links, so a linked folder, even a root, is not walked.
      if (!(await reads.read(folder, () => disk.lstat(folder)))?.isDirectory()) continue;
      const id = await identity(folder);
      if (visited.has(id)) continue;
      visited.add(id);
      await examineEnvironment(folder, sourceOf(folder));
      const entries = await reads.read(folder, () => disk.readdir(folder, { withFileTypes: true }));
      for (const listed of entries ?? []) {
        const entry = path.join(folder, listed.name);
        const lowerCase = listed.name.toLowerCase();
        if (SKIP.has(lowerCase)) continue;
        // Checked before the type and the depth, so a linked `.venv` or one below the deepest
        // folder is still examined. It is never queued.
        if (lowerCase === '.venv' || lowerCase === 'venv') await examineEnvironment(entry, 'venv');
        else if (!listed.isDirectory()) continue;
        else if (depth >= limits.depth) reads.warn(entry, 'scan_limit');
        else queue.push({ folder: entry, depth: depth + 1 });
      }
    }
  }

  try {
    const searchPath = (env['PATH'] ?? env['Path'] ?? '').split(options.delimiter ?? path.delimiter);
    for (const folder of searchPath) {
      // Empty and relative entries of PATH are passed over.
      if (path.isAbsolute(folder)) await examineFolder(path.normalize(folder), 'path');
    }
    for (const folder of options.roots || windows ? [] : SYSTEM_FOLDERS) {
      scannedRoots.push(folder);
      await examineFolder(folder, 'system');
    }
    for (const root of options.roots ?? usualRoots({ windows, env, home })) {
      const folder = path.resolve(cwd, root);
      scannedRoots.push(folder);
      await walk(folder);
    }
  } catch (error) {
    if (!(error instanceof ScanStopped)) throw error;
  } finally {
    reads.end();
  }
  // Two passes put the shims last and keep the order of discovery within each group.
  const candidates = [false, true].flatMap((shim) => found.filter((each) => SHIM.test(each.pythonPath) === shim));
  return { candidates, warnings: reads.warnings, partial: reads.partial, scannedRoots };
}

function sourceOf(folder: string): Source {
  // The added slash lets a folder match by its own name: `C:\miniconda3` becomes `c:/miniconda3/`
  // and counts as `conda`.
  const place = `${folder.replaceAll('\\', '/').toLowerCase()}/`;
  if (place.includes('/.pyenv/versions/')) return 'pyenv';
  if (/\/(?:\.?conda|(?:mini|ana)conda\d*)\//.test(place)) return 'conda';
  return place.includes('/uv/python/') ? 'uv' : 'venv';
}

/**
 * Roots that don't exist do no harm: reading them yields nothing and the walk moves on.
 */
function usualRoots({ windows, env, home }: { windows: boolean; env: NodeJS.ProcessEnv; home: string }): string[] {
  const path = windows ? win32 : posix;
  const personal = [
    '.pyenv/versions',
    '.conda/envs',
    'miniconda3',
    'anaconda3',
    '.local/share/uv/python',
    'Work',
    'Tools',
    'Projects',
    'Developer',
    'gopath/src',
  ].map((name) => path.join(home, name));
  const programs = path.join(env['LOCALAPPDATA'] || path.join(home, 'AppData/Local'), 'Programs/Python');
  const system = windows
    ? [programs, path.join(home, 'source/repos')]
    : ['/opt/miniconda3', '/opt/anaconda3', '/Library/Frameworks/Python.framework/Versions'];
  return [...personal, ...system];
}
